import { formatUnits } from 'viem'
import type { Movement } from '../context'
import type { Order } from '../trade/swap/order'
import { comparable } from '../wallet/base'
import { type Coin, coinBySymbol } from '../wallet/coins'
import { changesOf } from '../wallet/description'
import { priceAt } from '../wallet/prices'
import { findToken } from '../wallet/tokens'

/** An amount of one coin. `contract` is "native" for a chain's own, null where it has no place. */
export type Amount = { coin: Coin; chain: string; contract: string | null; qty: number }

type TokenTrade = Amount & {
  /** "out" is none: the coins only went away. */
  side: 'buy' | 'sell' | 'out'
  usdValue: number
  priceUsd: number
  /** What the swap was about: dollars are not, neither those that paid nor those that came. */
  isMain: boolean
}

/** Null for tokens that are on no list: they could call themselves anything. */
export function listedAmount(chain: string, contract: string, qty: number): Amount | null {
  const token = findToken(chain, contract || 'NATIVE')
  const coin = token && coinBySymbol(token.symbol)
  if (!token || !coin?.usd) return null
  const isNative = token.address === 'NATIVE'
  return { coin, chain, contract: isNative ? 'native' : token.address, qty }
}

/** Where what was given is worth so many times what came, or the other way round, nothing was traded. */
const MAX_APART = 1.1
export const areApart = (one: number, other: number) =>
  Math.max(one, other) > MAX_APART * Math.min(one, other)

/**
 * What somebody gave away (a negative amount) and got, as the trades it consists of. Both sides of a
 * deal can belong to the same person, who sets its price: no better one than the market's counts. What
 * was given for nothing of its worth only went "out".
 */
export function tradesOf(changes: Amount[], at: number): TokenTrade[] {
  const worth = ({ coin, qty }: Amount) => qty * priceAt(coin, at)
  const trade = (amount: Amount, side: TokenTrade['side'], usdValue: number, isMain: boolean) => ({
    ...amount,
    side,
    usdValue,
    priceUsd: usdValue / amount.qty,
    isMain,
  })
  const gone = changes.filter(({ qty }) => qty < 0).map((one) => ({ ...one, qty: -one.qty }))
  const [sold] = gone
  const bought = changes.find(({ qty }) => qty > 0)
  if (changes.length !== 2 || !sold || !bought || areApart(worth(sold), worth(bought))) {
    return gone.map((amount) => trade(amount, 'out', worth(amount), false))
  }
  const [given, got] = [worth(sold), worth(bought)]
  const paid = bought.coin.steady && !sold.coin.steady ? got : given
  return [
    trade(sold, 'sell', Math.min(paid, given), !sold.coin.steady),
    trade(bought, 'buy', Math.max(paid, got), !bought.coin.steady),
  ]
}

/**
 * What one transaction changed for the owner of some addresses, each coin once, on whatever chain: to
 * move it to another is no trade. `order` tells what comes on another chain for what was given. Null
 * while nothing has moved.
 */
export function changesIn(
  movements: Movement[],
  own: Set<string>,
  order: Order | null = null,
): Amount[] | null {
  const chain = movements[0]?.chain
  if (!chain || movements.some(({ status }) => status !== 'confirmed')) return null
  const changes = changesOf(movements, own).map(({ tokenAddress, amount }) =>
    listedAmount(chain, tokenAddress, Number(amount)),
  )
  if (order && own.has(comparable(order.recipient))) {
    const { bought, boughtUnits } = order
    const qty = Number(formatUnits(boughtUnits, bought.decimals))
    changes.push(listedAmount(bought.chain, bought.address, qty))
  }
  const coins = new Map<Coin, Amount>()
  for (const change of changes) {
    if (!change) continue
    const qty = change.qty + (coins.get(change.coin)?.qty ?? 0)
    coins.set(change.coin, { ...change, qty })
  }
  return [...coins.values()].filter(({ qty }) => qty !== 0)
}
