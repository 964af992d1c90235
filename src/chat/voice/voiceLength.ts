/** The length to show: what the sender told, else what the player has found out. */
export function shownSeconds(told?: number, measured?: number): number {
  return Math.max(1, Math.round(told || measured || 1))
}

export const barWidth = (seconds: number) => Math.min(140, 40 + 2 * seconds)
