import { expect, test } from 'vitest'
import type { Movement } from '../context'
import { priceAt } from '../wallet/prices'
import { type Amount, listedAmount, swapIn, tradesOfSwap } from './swapTrades'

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

const now = Date.UTC(2026, 2, 10)
/** So many dollars' worth of a coin. */
function worth(chain: string, token: string, usd: number): Amount {
  const amount = listedAmount(chain, token, 1)
  if (!amount) throw new Error('Not on the list')
  return { ...amount, qty: usd / priceAt(amount.coin, now) }
}

test.each([
  ['a purchase for nearly nothing', [1, 600], []],
  ['a sale for a fortune', [600, 100_000], []],
  // Bought and sold again at one's own prices, money would grow with each round.
  ['a price that is too good', [100, 105], [100, 105]],
  ['an ordinary one', [100, 99], [99, 100]],
])('%s counts as no better than the market', (_, [given = 0, got = 0], counted) => {
  const bnb = (usd: number) => worth('BSC', '', usd)
  const usdt = (usd: number) => worth('BSC', USDT, usd)
  const [sale] = tradesOfSwap(bnb(given), usdt(got), now)
  const [, purchase] = tradesOfSwap(usdt(given), bnb(got), now)
  const sums = [sale, purchase].flatMap((trade) => trade?.usdValue ?? [])
  expect(sums.map((usd) => Math.round(usd))).toEqual(counted)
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
  const [sold, bought] = [from, to].map(([chain = '', token = '']) => worth(chain, token, 100))
  if (!sold || !bought) throw new Error('Two are needed')
  const trades = tradesOfSwap(sold, bought, now)
  const main = trades.filter(({ isMain }) => isMain)
  expect(main.map(({ coin, side }) => `${coin.symbol} ${side}`)).toEqual(about)
})
