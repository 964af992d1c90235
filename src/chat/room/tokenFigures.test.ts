/*
 * Checks how prices are rounded, how values of the service are parsed, when a token's symbol gives
 * way to its address, and where the points of a price line fall.
 */
import { expect, test } from 'vitest'
import { cardPrice, parseNumber, pricePoints, tickerLook, tickerPrice } from './tokenFigures'

// Below 1 the card keeps four decimals down to 0.01, then two significant digits; the ticker keeps
// three throughout. Zero is no price on a card, but a number in the ticker.
test.each([
  [64123.6, '64,124', '64,123.60'],
  [12.345, '12.35', '12.35'],
  [1, '1.00', '1.00'],
  [0.98765, '0.9877', '0.988'],
  [0.05, '0.0500', '0.0500'],
  [0.001234, '0.0012', '0.00123'],
  [0.0000001234, '1.2e-7', '1.23e-7'],
  [0, '--', '0.00'],
])('a price of %s is %s on a card and %s in the ticker bar', (price, card, ticker) => {
  expect([cardPrice(price), tickerPrice(price)]).toEqual([card, ticker])
})

test.each([
  [null, null],
  ['', null],
  ['soon', null],
  ['0.5', 0.5],
  [0, 0],
])('the response value %j is parsed as %j', (value, number) =>
  expect(parseNumber(value)).toBe(number),
)

test.each([
  ['USDT', '0x55d398326f99059fF775485246999027B3197955', '$USDT'],
  ['USDT', `0x${'ab'.repeat(20)}`, '0xabab…abab'],
  ['USDT', 'native', 'native'],
  ['BNB', 'native', '$BNB'],
])('a token pinned as %s on BNB Chain at %s shows as %s', (symbol, contract, name) => {
  expect(tickerLook({ chain: 'BSC', contract, symbol }).name).toBe(name)
})

// A margin keeps x within 1 to 45 and y within 2 to 22, where 22 is the lowest price.
test('a price line fills its box, and a constant price is drawn at the bottom', () => {
  expect(pricePoints([1, 2, 3], 46, 24)).toBe('1,22 23,12 45,2')
  expect(pricePoints([5, 5], 46, 24)).toBe('1,22 45,22')
})
