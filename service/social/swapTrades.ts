import type { Movement } from '../context'
import { type Coin, coinBySymbol } from '../wallet/coins'
import { swapOf } from '../wallet/description'
import { priceAt } from '../wallet/prices'
import { findToken } from '../wallet/tokens'

/** An amount of one coin. `contract` is "native" for a chain's own, null where it has no place. */
export type Amount = { coin: Coin; chain: string; contract: string | null; qty: number }

export type TokenTrade = Amount & {
  side: 'buy' | 'sell'
  usdValue: number
  priceUsd: number
  /** What the swap was about: the dollars that paid for it are not. */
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
const MOST_APART = 1.1
export const areApart = (one: number, other: number) =>
  Math.max(one, other) > MOST_APART * Math.min(one, other)

/**
 * A swap as the trades it consists of. Moving a coin to another chain is none. Both sides of a deal can
 * belong to the same person, who sets its price: no better one than the market's counts.
 */
export function tradesOfSwap(sold: Amount, bought: Amount, at: number): TokenTrade[] {
  if (sold.coin === bought.coin || !(sold.qty > 0 && bought.qty > 0)) return []
  const worth = ({ coin, qty }: Amount) => qty * priceAt(coin, at)
  const [given, got] = [worth(sold), worth(bought)]
  if (areApart(given, got)) return []
  const paid = bought.coin.steady && !sold.coin.steady ? got : given
  const trade = (amount: Amount, side: 'buy' | 'sell', usdValue: number, isMain: boolean) => ({
    ...amount,
    side,
    usdValue,
    priceUsd: usdValue / amount.qty,
    isMain,
  })
  return [
    trade(sold, 'sell', Math.min(paid, given), !sold.coin.steady),
    trade(bought, 'buy', Math.max(paid, got), !bought.coin.steady || Boolean(sold.coin.steady)),
  ]
}

/** What one transaction swapped for the owner of some addresses; null when it did something else. */
export function swapIn(movements: Movement[], own: Set<string>): [Amount, Amount] | null {
  const swap = movements.every(({ status }) => status === 'confirmed') && swapOf(movements, own)
  const chain = movements[0]?.chain
  if (!swap || !chain) return null
  const [sold, bought] = [swap.sold, swap.bought].map(({ tokenAddress, amount }) =>
    listedAmount(chain, tokenAddress, Number(amount)),
  )
  return sold && bought ? [sold, bought] : null
}
