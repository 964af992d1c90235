/*
 * Checks that lookup answers of different shapes give the same details, and that typed decimals
 * fall back to 18 when they are empty or not a number.
 */
import { expect, test } from 'vitest'
import { readFacts, typedDecimals } from './tokenDetails'

test('finds token details in each response format, and fills in defaults', () => {
  // Zero decimals are deliberate here: a fallback using `||` would turn them into 18.
  const facts = { symbol: 'NOTE', decimals: 0, name: 'A note', logo_url: 'https://x/n.png' }
  const read = {
    symbol: 'NOTE',
    decimals: '0',
    name: 'A note',
    logo: 'https://x/n.png',
    verified: true,
  }
  expect([readFacts(facts), readFacts({ data: facts })]).toEqual([read, read])
  expect(readFacts({})).toEqual({ symbol: '', decimals: '18', name: '', logo: '', verified: false })
  expect(readFacts({ token: { ...facts, verified: false } })).toEqual({ ...read, verified: false })
})

test.each([
  ['0', 0],
  [' 6 ', 6],
  ['', 18],
  ['six', 18],
])('%j decimals are %i', (typed, decimals) => {
  expect(typedDecimals(typed)).toBe(decimals)
})
