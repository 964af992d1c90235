import { tabMemory } from '../platform/tabMemory'

const KEY = 'vx_live_room'

/** The code of the room that was held when the page was loaded anew, as phones do by themselves. */
export const heldRoom = {
  read: () => tabMemory.read(KEY),
  write: (code: string | null) => tabMemory.write(KEY, code),
}
