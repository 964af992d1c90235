/*
 * Passes on the start of a drag, not scrolling done by code.
 */
import type { OwnScrolling } from './ownScrolling.types'

export const ownScrolling: OwnScrolling = (tell) => ({ onScrollBeginDrag: tell })
