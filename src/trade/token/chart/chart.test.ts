/*
 * Checks the calculations and text formats behind the price chart without drawing one. Some cases
 * chain the functions as the chart does, from bars to axis step to decimals to text.
 */
import { expect, test } from 'vitest'
import { axisStep, barChange, type Candle, movingAverage, priceStep, usableBars } from './bars'
import { chartPrice, decimalsFor, markText, timeText, volumeText } from './figures'

/**
 * Builds a flat bar whose four prices all equal the close, without volume. `more` overrides single
 * figures.
 */
const bar = (t: number, c: number, more: Partial<Candle> = {}): Candle => {
  return { t, o: c, h: c, l: c, c, v: 0, ...more }
}

test('bars are sorted, and invalid ones are removed', () => {
  // Sorting happens before the times are rounded down, so 100.7 follows 100 and both become 100.
  // The later one stays, with its close of 2.
  const candles = [
    bar(300, 3),
    bar(100, 1),
    bar(100.7, 2), // the same second: the last bar counts
    bar(200, 0),
    bar(250, Number.NaN),
    bar(1_700_000_000_500, 4), // milliseconds
  ]
  expect(usableBars(candles).map(({ t, c }) => [t, c])).toEqual([
    [100, 2],
    [300, 3],
    [1_700_000_000, 4],
  ])
})

test('missing figures of a bar are replaced by its close', () => {
  const none = null as unknown as number // some services return null
  expect(usableBars([bar(100, 3, { o: none, h: Number.NaN, l: none, v: none })])).toEqual([
    bar(100, 3),
  ])
})

test('a moving average starts after the first full period', () => {
  const bars = [2, 4, 6, 8].map((close, index) => bar(index, close))
  // At index 2 the sum is 2 + 4 + 6 = 12, which gives 4. At index 3 the 8 enters and the 2 leaves,
  // so 18 / 3 = 6.
  expect(movingAverage(bars, 3)).toEqual([undefined, undefined, 4, 6])
  expect(barChange(bars, 1)).toBe(100)
  // The first bar has no previous close, so the change counts from its open: 3 / 2 is a rise of 50
  // percent.
  expect(barChange([bar(0, 3, { o: 2 })], 0)).toBe(50)
})

// The step lies three powers of ten below the lowest price's own, but is at most 0.01: 5 gives
// 0.001, while 50,000 would give 10 and is capped. A low of 0 is ignored, which leaves the
// default.
test.each([
  [0.000123, 1e-7],
  [5, 0.001],
  [50_000, 0.01],
  [0, 0.01],
])('a lowest price of %s gives a price step of %s', (low, step) => {
  expect(priceStep([bar(0, 1, { l: low })])).toBeCloseTo(step, 12)
})

test.each([
  [45_678.9, '45,679'],
  [12.3456, '12.35'],
  [0.123456, '0.1235'],
  [0.00123456, '0.001235'],
  [0.0012, '0.0012'],
  [1e-20, '0'],
  [0, '0'],
  [undefined, '--'],
])('the price %s is formatted as %s', (price, text) => {
  expect(chartPrice(price)).toBe(text)
})

// The range of 0.0003 divided by 3 gives a step of about 0.0001, hence four decimals. For 45,000
// to 46,000 the step is about 333, which needs none.
test('prices around one dollar get enough decimals to differ', () => {
  const usdt = [1.0001, 0.9998, 1].map((close, index) => bar(index, close))
  const decimals = decimalsFor(axisStep(usdt))
  expect([1, 0.9998].map((price) => chartPrice(price, decimals))).toEqual(['1.0000', '0.9998'])
  expect(decimalsFor(0.0001)).toBe(4)
  expect(chartPrice(45_678.9, decimalsFor(axisStep([bar(0, 45_000), bar(1, 46_000)])))).toBe(
    '45,679',
  )
})

test.each([
  [1_234_567, '1.23M'],
  [999, '999'],
  [0.5, '0.50'],
])('the volume %s is formatted as %s', (volume, text) => {
  expect(volumeText(volume)).toBe(text)
})

test('times have the format of the language', () => {
  // The formatters read the seconds with UTC getters, so the result doesn't depend on the time
  // zone of the machine.
  const morning = Date.UTC(2026, 0, 5, 9, 5) / 1000
  expect(timeText(morning, 'en')).toBe('Jan 5, 2026 09:05')
  expect(timeText(morning, 'zh')).toBe('2026-01-05 09:05')
  expect(markText(morning, 'day', 'en')).toBe('Jan 5')
  expect(markText(morning, 'day', 'zh')).toBe('01-05')
})
