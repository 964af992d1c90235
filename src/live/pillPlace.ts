export const PILL = { width: 220, height: 52, bottom: 96 }

export type Offset = { x: number; y: number }
/** The safe area of the screen. */
export type Area = { width: number; height: number }

const clamp = (min: number, value: number, max: number) => Math.max(min, Math.min(value, max))

/** Returns the offset that puts the pill `top` points below the upper edge. */
export const offsetFromTop = (top: number, { height }: Area) =>
  top - (height - PILL.bottom - PILL.height)

/** Limits the offset of the pill, so that it stays on the screen with a margin. */
export function clampOffset({ x, y }: Offset, area: Area) {
  const maxX = (area.width - PILL.width) / 2 - 10
  return { x: clamp(-maxX, x, maxX), y: clamp(offsetFromTop(50, area), y, PILL.bottom - 30) }
}
