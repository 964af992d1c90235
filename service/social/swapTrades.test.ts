import { expect, test } from 'vitest'
import type { Movement } from '../context'
import { listedAmount, swapIn, tradesOfSwap } from './swapTrades'

const ME = '0x00000000000000000000000000000000000000aA'
const POOL = '0x00000000000000000000000000000000000000bb'
const USDT = '0x55d398326f99059fF775485246999027B3197955'
const own = new Set([ME.toLowerCase()])

function move(from: string, to: string, tokenAddress: string, amount: string): Movement {
  const [symbol, status] = ['', 'confirmed' as const]
  return { chain: 'BSC', hash: '0x1', from, to, tokenAddress, amount, symbol, at: 1, status }
}
const paid = move(ME, POOL, USDT, '680')
const got = move(POOL, ME, '', '1')

test.each<[name: string, movements: Movement[], sold: number | null, bought: number | null]>([
  ['dollars for a coin', [paid, got], 680, 1],
  ['what came back was not sold', [paid, got, move(POOL, ME, USDT, '80')], 600, 1],
  [
    'an approval moves nothing',
    [paid, got, { ...paid, approval: { spender: POOL, amount: '9' } }],
    680,
    1,
  ],
  ['a payment', [paid], null, null],
  ['a receipt', [got], null, null],
  ['a failed swap', [paid, { ...got, status: 'failed' }], null, null],
  ['money moved between own addresses', [move(ME, ME, USDT, '5'), got], null, null],
  ['a token that only calls itself one', [paid, move(POOL, ME, POOL, '1000000')], null, null],
])('%s', (_, movements, sold, bought) => {
  const swap = swapIn(movements, own)
  expect(swap?.map(({ qty }) => qty) ?? [null, null]).toEqual([sold, bought])
})

test.each([
  [['BSC', USDT], ['BSC', ''], ['BNB buy']],
  [['BSC', ''], ['BSC', USDT], ['BNB sell']],
  [
    ['BSC', ''],
    ['BASE', ''],
    ['BNB sell', 'ETH buy'],
  ],
  // The same coin on another chain was not traded, and dollars for dollars are one purchase.
  [['BASE', ''], ['ARBITRUM', ''], []],
  [['BSC', USDT], ['BSC', '0x8AC76a51cc950d9822D68b83fE1Ad97B32Cd580d'], ['USDC buy']],
])('%j for %j is about %j', (from, to, about) => {
  const [sold, bought] = [from, to].map(([chain = '', token = '']) => listedAmount(chain, token, 2))
  if (!sold || !bought) throw new Error('Not on the list')
  const trades = tradesOfSwap(sold, bought, Date.now())
  const main = trades.filter(({ isMain }) => isMain)
  expect(main.map(({ coin, side }) => `${coin.symbol} ${side}`)).toEqual(about)
})
