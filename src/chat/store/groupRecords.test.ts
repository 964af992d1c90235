/*
 * Checks how a retention in seconds becomes its Chinese source text, and when adding a pinned
 * token returns the very same list.
 */
import { expect, test } from 'vitest'
import { addTicker, MAX_TICKERS, retentionText } from './groupRecords'

const DAY_SECONDS = 86_400

test.each([
  [undefined, '永久'],
  [0, '永久'],
  [7 * DAY_SECONDS, '7 天'],
  [DAY_SECONDS, '1 天'],
  [14 * DAY_SECONDS, '14 天'],
  [1.5 * DAY_SECONDS, '2 天'],
])('a retention of %s seconds is shown as %s', (seconds, text) => {
  // Seconds without a fixed label are rounded to whole days: 129,600 are 1.5 days and give 2.
  expect(retentionText((source) => source, seconds)).toBe(text)
})

test('a token is pinned once, and only up to the maximum', () => {
  const token = { chain: 'ETH', contract: '0xAb', symbol: 'A' }
  const tickers = addTicker([], token)
  expect(addTicker(tickers, { ...token, contract: '0xaB' })).toBe(tickers)
  expect(addTicker(tickers, { ...token, chain: 'BASE' })).toHaveLength(2)
  const full = Array.from({ length: MAX_TICKERS }, (_, n) => ({ ...token, contract: `${n}` }))
  expect(addTicker(full, token)).toBe(full)
})
