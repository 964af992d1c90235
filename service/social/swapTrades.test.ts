/*
 * Checks how the movements of one transaction become balance changes, and how those become trades
 * with a side and a value in dollars. The first two groups of cases pass hand-made movements to
 * changesIn. The last two build amounts worth a given number of dollars and pass them to tradesOf.
 * Both steps use the same fixed time, so the values survive the conversion to quantities and back.
 */
import { expect, test } from 'vitest'
import type { Movement } from '../context'
import { priceAt } from '../wallet/prices'
import { findToken } from '../wallet/tokens'
import { type Amount, changesIn, listedAmount, tradesOf } from './swapTrades'

const ME = '0x00000000000000000000000000000000000000aA'
const POOL = '0x00000000000000000000000000000000000000bb'
const USDT = '0x55d398326f99059fF775485246999027B3197955'
/**
 * Holds the lower-case form although ME ends in a capital letter, so the cases also depend on
 * addresses being compared without regard to case.
 */
const ownAddresses = new Set([ME.toLowerCase()])

/**
 * An empty tokenAddress means the chain's own coin. The symbol can stay empty because listedAmount
 * looks up the coin by chain and contract.
 */
function move(from: string, to: string, tokenAddress: string, amount: string): Movement {
  const [symbol, status] = ['', 'confirmed' as const]
  return { chain: 'BSC', hash: '0x1', from, to, tokenAddress, amount, symbol, at: 1, status }
}
const paid = move(ME, POOL, USDT, '680')
const received = move(POOL, ME, '', '1')

// Amounts of one coin are added up: 680 paid and 80 returned give -600. A single movement that
// isn't confirmed makes the whole result null.
test.each<[name: string, movements: Movement[], changes: number[] | null]>([
  ['dollars for a coin', [paid, received], [-680, 1]],
  ['what came back was not sold', [paid, received, move(POOL, ME, USDT, '80')], [-600, 1]],
  [
    'an approval moves nothing',
    [paid, received, { ...paid, approval: { spender: POOL, amount: '9' } }],
    [-680, 1],
  ],
  ['a payment', [paid], [-680]],
  ['a receipt', [received], [1]],
  ['a failed swap', [paid, { ...received, status: 'failed' }], null],
  ['money moved between own addresses', [move(ME, ME, USDT, '5'), received], [1]],
  ['a token that only calls itself one', [paid, move(POOL, ME, POOL, '1000000')], [-680]],
])('%s', (_, movements, changes) => {
  // Optional chaining turns null into undefined, which toEqual would not accept as null.
  expect(changesIn(movements, ownAddresses)?.map(({ qty }) => qty) ?? null).toEqual(changes)
})

// The movement only shows what was sent; what arrives on Base comes from the order. From Arbitrum
// both sides are ETH, so -1 and 1 cancel out and no change is left.
test.each([
  ['BSC', ME, ['BNB -1', 'ETH 1']],
  // Otherwise one account could pay for the purchases of another.
  ['BSC', POOL, ['BNB -1']],
  ['ARBITRUM', ME, []],
])('a swap from %s to Base for %s', (chain, recipient, changes) => {
  const [sold, bought] = [findToken(chain, 'NATIVE'), findToken('BASE', 'NATIVE')]
  if (!sold || !bought) throw new Error('Expected a listed token')
  const units = { soldUnits: 10n ** 18n, boughtUnits: 10n ** 18n }
  const order = { id: '', sold, bought, ...units, seller: ME, recipient }
  const found = changesIn([{ ...move(ME, POOL, '', '1'), chain }], ownAddresses, order)
  expect(found?.map(({ coin, qty }) => `${coin.symbol} ${qty}`)).toEqual(changes)
})

const now = Date.UTC(2026, 2, 10)
/** An amount of a coin with this value in dollars. */
function worth(chain: string, token: string, usd: number): Amount {
  // The quantity 1 only serves to find the coin and its price. A negative value gives a negative
  // quantity, which means sent.
  const amount = listedAmount(chain, token, 1)
  if (!amount) throw new Error('Expected a listed token')
  return { ...amount, qty: usd / priceAt(amount.coin, now) }
}

// With 100 given and 105 received, the values are within the factor of 1.1, so it is a trade: the
// sale counts as min(105, 100) = 100 and the purchase as max(100, 105) = 105.
test.each([
  ['a purchase for nearly nothing', [1, 600], ['out 1', 'out 1']],
  ['a sale for a fortune', [600, 100_000], ['out 600', 'out 600']],
  // Otherwise users could generate profits by trading with themselves at invented prices.
  ['a price that is too good', [100, 105], ['sell 100', 'buy 105']],
  ['an ordinary one', [100, 99], ['sell 99', 'buy 100']],
])("%s never counts at a better price than the market's", (_, [given = 0, got = 0], counted) => {
  const bnb = (usd: number) => worth('BSC', '', usd)
  const usdt = (usd: number) => worth('BSC', USDT, usd)
  const [sale] = tradesOf([bnb(-given), usdt(got)], now)
  // The purchase comes after the sale of the dollars; if the values are too far apart, the only
  // entry is "out".
  const purchase = tradesOf([usdt(-given), bnb(got)], now).at(-1)
  const countedValues = [sale, purchase].map(
    (trade) => trade && `${trade.side} ${Math.round(trade.usdValue)}`,
  )
  expect(countedValues).toEqual(counted)
})

test.each([
  [['BSC', USDT], ['BSC', ''], ['BNB buy']],
  [['BSC', ''], ['BSC', USDT], ['BNB sell']],
  [
    ['BSC', ''],
    ['BASE', ''],
    ['BNB sell', 'ETH buy'],
  ],
  // Swaps between stablecoins, for example for a deposit, aren't interesting for others.
  [['BSC', USDT], ['BSC', '0x8AC76a51cc950d9822D68b83fE1Ad97B32Cd580d'], []],
])('a swap of %j to %j counts as the trade %j', (from, to, about) => {
  const [[fromChain = '', sold = ''], [toChain = '', bought = '']] = [from, to]
  const trades = tradesOf([worth(fromChain, sold, -100), worth(toChain, bought, 100)], now)
  const main = trades.filter(({ isMain }) => isMain)
  expect(main.map(({ coin, side }) => `${coin.symbol} ${side}`)).toEqual(about)
})
