const RELOCK_AFTER_MS = 60_000
/** Tolerance for automatic corrections of the clock. */
const CLOCK_TOLERANCE_MS = 5_000

/** A thief can turn back the clock, but not the uptime. */
type Moment = { clock: number; count: number }

export const currentMoment = (): Moment => ({ clock: Date.now(), count: performance.now() })

/**
 * Returns whether the app was in the background long enough to ask for the owner. The uptime may stop while
 * the phone sleeps.
 */
export function isLongAway(since: Moment, now = currentMoment()): boolean {
  const [byClock, byCount] = [now.clock - since.clock, now.count - since.count]
  return Math.max(byClock, byCount) >= RELOCK_AFTER_MS || byClock < byCount - CLOCK_TOLERANCE_MS
}
