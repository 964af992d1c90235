import { randomInt } from 'node:crypto'

/** Excludes letters and digits that look alike. */
const CHARACTERS = 'ABCDEFGHJKLMNPQRSTUVWXYZ23456789'

/** Returns a code that is easy to read out. */
export const randomCode = (length: number) =>
  Array.from({ length }, () => CHARACTERS[randomInt(CHARACTERS.length)]).join('')
