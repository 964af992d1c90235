export const PILL = { width: 220, height: 52, bottom: 96 }

export type Offset = { x: number; y: number }
/** What the system leaves to the app. */
export type Area = { width: number; height: number }

const within = (least: number, value: number, most: number) =>
  Math.max(least, Math.min(value, most))

/** The way up to so many points below its top. */
export const upTo = (top: number, { height }: Area) => top - (height - PILL.bottom - PILL.height)

/** How far the pill may go from where it appeared: it stays on the screen, clear of its edges. */
export function reachablePlace({ x, y }: Offset, area: Area) {
  const aside = (area.width - PILL.width) / 2 - 10
  return { x: within(-aside, x, aside), y: within(upTo(50, area), y, PILL.bottom - 30) }
}
