import { encodeAbiParameters } from 'viem'
import { expect, test } from 'vitest'
import { allowanceFigure, textOf } from './allowance'

test.each([
  [2n ** 256n - 1n, 18, '无限授权'],
  [1_234_500_000n, 6, '1,234.5'],
  [0n, 18, '0'],
  [1n, 18, '0.000000000000000001'], // not "0": it can still be taken back
])('%s units with %i decimals read %j', (units, decimals, figure) => {
  expect(allowanceFigure({ units, decimals })).toBe(figure)
})

test.each(['USDT', 'USD₮0', ''])('the symbol %j is read from the answer of the token', (symbol) => {
  expect(textOf(encodeAbiParameters([{ type: 'string' }], [symbol]))).toBe(symbol)
})

test('an answer that is no text gives none', () => {
  const word = `4d4b52${'0'.repeat(58)}`
  expect(textOf(`0x${word}`)).toBe('')
  expect(textOf('')).toBe('')
})
