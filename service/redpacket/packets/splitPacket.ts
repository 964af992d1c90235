import { randomInt } from 'node:crypto'

/**
 * Cuts a total at random places, so that every share has the same chances wherever it stands. None
 * is below `least`, and together they are the total. `random` answers whole numbers from 0 up to
 * but not including its limit.
 */
export function splitPacket(
  { total, count, least, step }: Record<'total' | 'least' | 'step', bigint> & { count: number },
  random: (limit: number) => number = randomInt,
): bigint[] {
  const free = total - least * BigInt(count)
  const steps = Number(free / step)
  const cuts = Array.from({ length: count - 1 }, () => random(steps + 1)).sort((a, b) => a - b)
  // Too little for a whole step, as when somebody typed more digits than people read.
  const dustAt = random(count)
  return [...cuts, steps].map((cut, index) => {
    const share = least + BigInt(cut - (cuts[index - 1] ?? 0)) * step
    return index === dustAt ? share + (free % step) : share
  })
}
