import type { ScaledSize } from 'react-native'

export const PILL = { width: 220, height: 52, bottom: 96 }

type Offset = { x: number; y: number }

const within = (least: number, value: number, most: number) =>
  Math.max(least, Math.min(value, most))

/** The way up to so many points below the top of the window. */
export const upTo = (top: number, { height }: Pick<ScaledSize, 'height'>) =>
  top - (height - PILL.bottom - PILL.height)

/** How far the pill may go from where it appeared: it stays on the screen, clear of its edges. */
export function reachablePlace({ x, y }: Offset, window: Pick<ScaledSize, 'width' | 'height'>) {
  const aside = (window.width - PILL.width) / 2 - 10
  return { x: within(-aside, x, aside), y: within(upTo(50, window), y, PILL.bottom - 30) }
}
