/** A price in dollars or coins, with fewer decimals the larger it is. */
export function fmtPrice(value: unknown): string {
  if (typeof value !== 'number' || !Number.isFinite(value)) return '--'
  const size = Math.abs(value)
  // These are maximums, so -2.5 stays '-2.5' without padding, while 45678.9 becomes '45,679'.
  const maximumFractionDigits = size >= 1000 ? 0 : size >= 1 ? 2 : size >= 0.01 ? 4 : 8
  return value.toLocaleString('en-US', { maximumFractionDigits })
}

/**
 * Must stay in descending order, because the first unit that fits is taken.
 */
const UNITS: [number, string][] = [
  [1e12, 'T'],
  [1e9, 'B'],
  [1e6, 'M'],
  [1e3, 'K'],
]

export function fmtCompactUsd(value: number | null | undefined): string {
  if (typeof value !== 'number' || !Number.isFinite(value)) return '--'
  // 1_234_567 is divided by 1e6 and gets 'M'. Zero fits no unit and stays undivided.
  const [size, letter] = UNITS.find(([least]) => value >= least) ?? [1, '']
  return `$${(value / size).toFixed(2)}${letter}`
}
