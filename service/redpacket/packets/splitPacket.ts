import { randomInt } from 'node:crypto'

/**
 * Splits a total at random positions, so that each share has the same chances. No share is below `least`, and
 * the sum is the total. `random` returns an integer from 0 up to, but not including, its argument.
 */
export function splitPacket(
  { total, count, least, step }: Record<'total' | 'least' | 'step', bigint> & { count: number },
  random: (limit: number) => number = randomInt,
): bigint[] {
  const free = total - least * BigInt(count)
  const steps = Number(free / step)
  const positions = Array.from({ length: count - 1 }, () => random(steps + 1)).sort((a, b) => a - b)
  // The total has more digits than a step, so the rest is too small to split.
  const dustAt = random(count)
  return [...positions, steps].map((position, index) => {
    const share = least + BigInt(position - (positions[index - 1] ?? 0)) * step
    return index === dustAt ? share + (free % step) : share
  })
}
