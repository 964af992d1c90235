const RELOCK_AFTER_MS = 60_000
/** Phones put their clocks right by themselves, too. */
const CORRECTION_MS = 5_000

/** Whoever holds the phone can turn its clock back, but not the count of its running time. */
type Moment = { clock: number; count: number }

export const thisMoment = (): Moment => ({ clock: Date.now(), count: performance.now() })

/** Whether the app was left for so long that it asks for its owner. The count may rest in sleep. */
export function isLongAway(since: Moment, until = thisMoment()): boolean {
  const [byClock, byCount] = [until.clock - since.clock, until.count - since.count]
  return Math.max(byClock, byCount) >= RELOCK_AFTER_MS || byClock < byCount - CORRECTION_MS
}
