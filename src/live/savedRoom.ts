import { tabStorage } from '../platform/tabStorage'

const KEY = 'vx_live_room'

/** Remembers the current room across a reload of the page, which mobile browsers do by themselves. */
export const savedRoom = {
  read: () => tabStorage.read(KEY),
  write: (code: string | null) => tabStorage.write(KEY, code),
}
