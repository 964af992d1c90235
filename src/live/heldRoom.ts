import { tabStorage } from '../platform/tabStorage'

const KEY = 'vx_live_room'

/** Remembers the held room across a reload of the page, which mobile browsers do by themselves. */
export const heldRoom = {
  read: () => tabStorage.read(KEY),
  write: (code: string | null) => tabStorage.write(KEY, code),
}
