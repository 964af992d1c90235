/**
 * Asks of somebody, or of one place of theirs, no more than so many things within so long: answers
 * whether this one is fine.
 */
export function rateLimit(most: number, withinMs: number) {
  /** Whoever came last stands last. */
  const recent = new Map<number | string, number[]>()
  return (who: number | string): boolean => {
    const now = Date.now()
    const isRecent = (at = 0) => now - at < withinMs
    const times = (recent.get(who) ?? []).filter(isRecent)
    if (times.length >= most) return false
    recent.delete(who)
    recent.set(who, [...times, now])
    for (const [former, times] of recent) {
      if (isRecent(times.at(-1))) break
      recent.delete(former)
    }
    return true
  }
}
