import { parseUnits } from 'viem'
import { chainMoney, evmChains } from '../../chains/catalogue'
import { TOKEN_ACCOUNT_RENT } from '../../chains/solana/accounts'
import { PAYMENT_GAS } from '../../payouts/signing'
import { coinBySymbol } from '../../wallet/coins'
import { priceAt } from '../../wallet/prices'
import type { ListedToken } from '../../wallet/tokens'
import { contractOf, isAtOnce } from './order'

/** The number of decimals of prices in calculations. */
const PRICE_DIGITS = 12

/** The fee of the exchange, in basis points. */
export const FEE_BPS = 20n

/** The liquidity on each side of the market in US dollars. Large orders move the price. */
const DEPTH_USD = 5_000_000n

const lessFee = (units: bigint) => (units * (10_000n - FEE_BPS)) / 10_000n

const priceOf = ({ symbol }: { symbol: string }, at: number) => {
  const coin = coinBySymbol(symbol)
  return coin ? parseUnits(priceAt(coin, at).toFixed(PRICE_DIGITS), PRICE_DIGITS) : 0n
}

/** Returns the cost of paying a coin to a new address, in units of the chain's own coin. */
function arrivalFee(coin: ListedToken): bigint {
  const { chain } = coin
  const isToken = Boolean(contractOf(coin))
  if (chain === 'SOL') return isToken ? TOKEN_ACCOUNT_RENT : 0n
  if (chain === 'TRX') return isToken ? 14_000_000n : 1_100_000n
  return (evmChains[chain]?.baseFee ?? 0n) * PAYMENT_GAS
}

/** Returns the cost of delivering some coins, in units of the payment coin. */
function deliveryCost(delivered: ListedToken[], payment: ListedToken, at: number): bigint {
  const fees = delivered.map((token) => {
    const { coin = '', decimals = 0 } = chainMoney[token.chain] ?? {}
    const value = arrivalFee(token) * priceOf({ symbol: coin }, at)
    return (value * 10n ** BigInt(payment.decimals)) / 10n ** BigInt(decimals)
  })
  return fees.reduce((sum, fee) => sum + fee, 0n) / priceOf(payment, at)
}

/** Returns the coins that need a transfer. On Solana, the sold coins also need a new account. */
const broughtFor = (sold: ListedToken, paid: ListedToken) =>
  sold.chain === 'SOL' ? [sold, paid] : [paid]

/**
 * Returns the refund of a failed swap. The fee applies as well, or a contract could reject the coins whenever the
 * market has moved against it.
 */
export const returned = (sold: ListedToken, units: bigint) =>
  lessFee(units) - deliveryCost(broughtFor(sold, sold), sold, Date.now())

export type Rate = {
  boughtUnits: bigint
  /** The price impact of the order, in basis points. */
  impactBps: bigint
}

/** Returns how much of a coin an amount of another one buys, or null without a price. */
export function exchange(
  sold: ListedToken,
  soldUnits: bigint,
  bought: ListedToken,
  at: number,
  hasAccount = false,
): Rate | null {
  const [soldPrice, boughtPrice] = [priceOf(sold, at), priceOf(bought, at)]
  if (!soldPrice || !boughtPrice) return null
  const opened = bought.chain === 'SOL' && !hasAccount ? [bought] : []
  const delivered = isAtOnce(sold.chain, bought.chain) ? opened : broughtFor(sold, bought)
  const value = soldUnits * soldPrice
  const depth = DEPTH_USD * 10n ** BigInt(PRICE_DIGITS + sold.decimals)
  const afterImpact = (lessFee(value) * depth) / (depth + value)
  const boughtUnits =
    (afterImpact * 10n ** BigInt(bought.decimals)) / (boughtPrice * 10n ** BigInt(sold.decimals)) -
    deliveryCost(delivered, bought, at)
  return boughtUnits > 0n ? { boughtUnits, impactBps: (value * 10_000n) / (depth + value) } : null
}
