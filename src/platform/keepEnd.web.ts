import type { KeepEnd } from './keepEnd.types'

/** A browser cuts a line where it ends, so the line runs the other way; its letters do not. */
const style = { direction: 'rtl', textAlign: 'left' } as object

export const keepEnd: KeepEnd = { numberOfLines: 1, style }
