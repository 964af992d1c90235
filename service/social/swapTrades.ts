import { formatUnits } from 'viem'
import type { Movement } from '../context'
import type { Order } from '../trade/swap/order'
import { comparable } from '../wallet/base'
import { type Coin, coinBySymbol } from '../wallet/coins'
import { changesOf } from '../wallet/description'
import { priceAt } from '../wallet/prices'
import { findToken } from '../wallet/tokens'

/** An amount of a coin. `contract` is "native" for the coin of a chain, and null if it is unknown. */
export type Amount = { coin: Coin; chain: string; contract: string | null; qty: number }

type TokenTrade = Amount & {
  /** "out": the coins were transferred, not traded. */
  side: 'buy' | 'sell' | 'out'
  usdValue: number
  priceUsd: number
  /** False for the stablecoins in a swap. */
  isMain: boolean
}

/** Returns null for unlisted tokens, because their names can be misleading. */
export function listedAmount(chain: string, contract: string, qty: number): Amount | null {
  const token = findToken(chain, contract || 'NATIVE')
  const coin = token && coinBySymbol(token.symbol)
  if (!token || !coin?.usd) return null
  const isNative = token.address === 'NATIVE'
  return { coin, chain, contract: isNative ? 'native' : token.address, qty }
}

/** If the values of both sides differ by more than this factor, the transaction wasn't a trade. */
const MAX_VALUE_RATIO = 1.1
export const areApart = (one: number, other: number) =>
  Math.max(one, other) > MAX_VALUE_RATIO * Math.min(one, other)

/**
 * Converts balance changes (negative: sent) to trades. Uses the market price if the actual one was better,
 * because users could trade with themselves at invented prices. Coins without an equivalent in return count
 * as "out".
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
  const sent = changes.filter(({ qty }) => qty < 0).map((one) => ({ ...one, qty: -one.qty }))
  const [sold] = sent
  const bought = changes.find(({ qty }) => qty > 0)
  if (changes.length !== 2 || !sold || !bought || areApart(worth(sold), worth(bought))) {
    return sent.map((amount) => trade(amount, 'out', worth(amount), false))
  }
  const [soldUsd, boughtUsd] = [worth(sold), worth(bought)]
  const paid = bought.coin.steady && !sold.coin.steady ? boughtUsd : soldUsd
  return [
    trade(sold, 'sell', Math.min(paid, soldUsd), !sold.coin.steady),
    trade(bought, 'buy', Math.max(paid, boughtUsd), !bought.coin.steady),
  ]
}

/**
 * Returns the balance changes of a user in one transaction, with all chains combined, because moving a coin
 * to another chain is no trade. `order` contains the amount that arrives on another chain. Returns null while
 * the transaction is pending.
 */
export function changesIn(
  movements: Movement[],
  ownAddresses: Set<string>,
  order: Order | null = null,
): Amount[] | null {
  const chain = movements[0]?.chain
  if (!chain || movements.some(({ status }) => status !== 'confirmed')) return null
  const changes = changesOf(movements, ownAddresses).map(({ tokenAddress, amount }) =>
    listedAmount(chain, tokenAddress, Number(amount)),
  )
  if (order && ownAddresses.has(comparable(order.recipient))) {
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
