import { randomInt } from 'node:crypto'

/** Without letters and digits that look alike. */
const SIGNS = 'ABCDEFGHJKLMNPQRSTUVWXYZ23456789'

/** A code that people can read out to each other. */
export const randomCode = (length: number) =>
  Array.from({ length }, () => SIGNS[randomInt(SIGNS.length)]).join('')
