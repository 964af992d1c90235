import { tabStorage } from '../platform/tabStorage'

const KEY = 'vx_live_room'

/** The code of the room that was held when the page was loaded anew, as phones do by themselves. */
export const heldRoom = {
  read: () => tabStorage.read(KEY),
  write: (code: string | null) => tabStorage.write(KEY, code),
}
