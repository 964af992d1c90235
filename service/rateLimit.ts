/** Returns a function that counts an action of a user, and returns whether it is within the limit. */
export function rateLimit(max: number, withinMs: number) {
  /** Sorted by the last action. */
  const recent = new Map<number | string, number[]>()
  return (key: number | string): boolean => {
    const now = Date.now()
    const isRecent = (at = 0) => now - at < withinMs
    const times = (recent.get(key) ?? []).filter(isRecent)
    if (times.length >= max) return false
    recent.delete(key)
    recent.set(key, [...times, now])
    for (const [key, times] of recent) {
      if (isRecent(times.at(-1))) break
      recent.delete(key)
    }
    return true
  }
}
