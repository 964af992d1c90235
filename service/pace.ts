/** Asks of somebody no more than so many things within so long: answers whether this one is fine. */
export function pace(most: number, withinMs: number) {
  const recent = new Map<number, number[]>()
  return (userId: number): boolean => {
    const now = Date.now()
    const times = (recent.get(userId) ?? []).filter((at) => now - at < withinMs)
    if (times.length >= most) return false
    recent.set(userId, [...times, now])
    return true
  }
}
