const ROW = 64
const PADDING = 16
const GAP = 12

/** How far down the menu begins, so that it stands above the finger. */
export function menuTop(pressY: number | undefined, items: number, safeTop: number): number {
  const height = Math.ceil(items / 4) * ROW + PADDING
  return Math.min(640, Math.max(safeTop + 8, (pressY ?? 300) - height - GAP))
}
