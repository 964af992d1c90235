export const PILL = { width: 220, height: 52, bottom: 96 }

export type Offset = { x: number; y: number }
/** The safe area of the screen. */
export type Area = { width: number; height: number }

const within = (least: number, value: number, most: number) =>
  Math.max(least, Math.min(value, most))

/** Returns the offset that puts the pill `top` points below the upper edge. */
export const upTo = (top: number, { height }: Area) => top - (height - PILL.bottom - PILL.height)

/** Limits the offset of the pill, so that it stays on the screen with a margin. */
export function reachablePlace({ x, y }: Offset, area: Area) {
  const aside = (area.width - PILL.width) / 2 - 10
  return { x: within(-aside, x, aside), y: within(upTo(50, area), y, PILL.bottom - 30) }
}
