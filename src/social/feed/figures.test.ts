/*
 * Pins the texts of the money, quantity, symbol and age helpers, mostly at the edges where a unit
 * or the number of decimals changes. Ages are measured against a fake clock, so they don't depend
 * on the day of the run.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { atMarketCap, cleanSym, fmtQty, timeAgo, usd } from './figures'

// The tiny loss becomes '-0.000000' with six decimals, then '-0' without its zeros, and finally
// '$0'.
test.each([
  [1.005, '$1'], // stored a little below
  [12.5, '$12.5'],
  [100, '$100'],
  [999.996, '$1000'], // its unit is chosen before it is rounded
  [1500, '$1.5K'],
  [999_999.999, '$1000K'],
  [2_000_000, '$2M'],
  [0.012345, '$0.0123'],
  [0.001234, '$0.001234'],
  [-0.0000001, '$0'],
  [-1500, '$-1.5K'],
  ['abc', '$0'],
  [null, '$0'],
  [Number.NaN, '$0'],
])('%j dollars are %s', (value, text) => {
  expect(usd(value)).toBe(text)
})

// Math.round takes halves upwards, so -1500.5 gives -1,500. 999,999.5 is still below a million
// when its form is chosen, so it gets grouped digits instead of an M.
test.each([
  [0, ''],
  ['abc', ''],
  [123_456_789, '123.46M'],
  [999_999.5, '1,000,000'],
  [-1500.5, '-1,500'],
  [12.5, '12.5'],
  [-2.5, '-2.5'],
  [0.01234, '0.0123'],
  [0.0012345, '0.0012'],
  [0.00000012345, '1.2e-7'],
])('a quantity of %j is %j', (value, text) => {
  expect(fmtQty(value)).toBe(text)
})

// Only a prefix without spaces before the first colon is dropped.
test.each([
  ['perp:BTC', 'BTC'],
  ['a:b:c', 'b:c'],
  [':X', ':X'],
  ['B C:X', 'B C:X'],
  ['SOL:', '—'],
  [null, '—'],
])('the symbol %j reads %s', (symbol, text) => {
  expect(cleanSym(symbol)).toBe(text)
})

test.each([
  [0, ''],
  [2_500_000, 'at $2.5M mcap'],
  [404_482_190_000, 'at $404.48B mcap'],
])('a market cap of %i is told as %j', (marketCap, text) => {
  expect(atMarketCap(marketCap, false)).toBe(text)
})

// Months count from zero, so this is noon on 30 June in local time. Starting from noon keeps the
// date 30 days earlier on 31 May even if the clocks shift by an hour in between.
beforeEach(() => vi.useFakeTimers({ now: new Date(2026, 5, 30, 12) }))
afterEach(() => vi.useRealTimers())

const MINUTE = 60_000
const DAY = 24 * 60 * MINUTE

// A negative age lies in the future and also reads as just now. One millisecond short of 30 days
// still floors to 29.
test.each([
  [MINUTE - 1, 'just now', '刚刚'],
  [-60 * MINUTE, 'just now', '刚刚'],
  [MINUTE, '1m', '1 分钟前'],
  [60 * MINUTE, '1h', '1 小时前'],
  [30 * DAY - 1, '29d', '29 天前'],
  [30 * DAY, '2026-05-31', '2026-05-31'],
])('%i ms ago is %s', (ms, english, chinese) => {
  const time = new Date(Date.now() - ms).toISOString()
  expect([timeAgo(time, 'en'), timeAgo(time, 'zh')]).toEqual([english, chinese])
})

test('a time that cannot be read has no age', () => {
  expect([timeAgo('soon', 'en'), timeAgo(undefined, 'en')]).toEqual(['', ''])
})
