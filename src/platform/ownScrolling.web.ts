import type { OwnScrolling } from './ownScrolling.types'

/** By finger, wheel, scroll bar or keys. */
export const ownScrolling: OwnScrolling = (tell) => ({
  onTouchMove: tell,
  onWheel: tell,
  onMouseDown: tell,
  onKeyDown: tell,
})
