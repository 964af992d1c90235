/*
 * Checks the text shown for an amount and the decoding of ABI strings, with viem's encoder as the
 * reference for the hand-written decoder.
 */
import { encodeAbiParameters } from 'viem'
import { expect, test } from 'vitest'
import { decodeString, formatAllowance } from './allowance'

test.each([
  [2n ** 256n - 1n, 18, '无限授权'],
  [1_234_500_000n, 6, '1,234.5'],
  [0n, 18, '0'],
  [1n, 18, '0.000000000000000001'], // not "0", because it can still be revoked
])('%s units with %i decimals are displayed as %j', (units, decimals, figure) => {
  expect(formatAllowance({ units, decimals })).toBe(figure)
})

test.each(['USDT', 'USD₮0', ''])('the symbol %j is decoded', (symbol) => {
  expect(decodeString(encodeAbiParameters([{ type: 'string' }], [symbol]))).toBe(symbol)
})

test('a response that is not a string is decoded as an empty string', () => {
  // The 6 + 58 digits fill one 32-byte word, so nothing is left where the decoder looks for a
  // length.
  const word = `4d4b52${'0'.repeat(58)}`
  expect(decodeString(`0x${word}`)).toBe('')
  expect(decodeString('')).toBe('')
})
