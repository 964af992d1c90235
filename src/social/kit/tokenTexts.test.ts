/*
 * Checks, table by table, how symbols lose their prefix and how market caps read in English,
 * including the empty results and the step from millions to billions.
 */
import { expect, test } from 'vitest'
import { atMarketCap, cleanSym } from './tokenTexts'

test.each([
  ['perp:BTC', 'BTC'],
  ['a:b:c', 'b:c'],
  [':X', ':X'],
  ['B C:X', 'B C:X'],
  ['SOL:', '—'],
  [null, '—'],
])('the symbol %j is shown as %s', (symbol, text) => {
  expect(cleanSym(symbol)).toBe(text)
})

test.each([
  [0, ''],
  [2_500_000, 'at $2.5M mcap'],
  [404_482_190_000, 'at $404.48B mcap'],
])('a market cap of %i is shown as %j', (marketCap, text) => {
  expect(atMarketCap(marketCap, false)).toBe(text)
})
