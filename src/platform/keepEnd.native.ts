/*
 * Cuts a long text at its start, so its end stays visible.
 */
import type { KeepEnd } from './keepEnd.types'

export const keepEnd: KeepEnd = { numberOfLines: 1, ellipsizeMode: 'head' }
