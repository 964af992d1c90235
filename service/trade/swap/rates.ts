import { parseUnits } from 'viem'
import { chainMoney, evmChains } from '../../chains/catalogue'
import { TOKEN_ACCOUNT_RENT } from '../../chains/solana/accounts'
import { PAYMENT_GAS } from '../../payouts/signing'
import { coinBySymbol } from '../../wallet/coins'
import { priceAt } from '../../wallet/prices'
import type { ListedToken } from '../../wallet/tokens'
import { contractOf, isAtOnce } from './order'

/** Digits behind the point of a price while it is reckoned with. */
const PRICE_DIGITS = 12

/** The fee of the exchange, in hundredths of a percent. */
export const FEE_BPS = 20n

/** How much the market holds on either side, in US dollars: what is more than a crumb moves it. */
const DEPTH_USD = 5_000_000n

const lessFee = (units: bigint) => (units * (10_000n - FEE_BPS)) / 10_000n

const priceOf = ({ symbol }: { symbol: string }, at: number) => {
  const coin = coinBySymbol(symbol)
  return coin ? parseUnits(priceAt(coin, at).toFixed(PRICE_DIGITS), PRICE_DIGITS) : 0n
}

/** What it costs to bring a coin to somebody who has none yet, in units of the chain's own coin. */
function arrivalFee(coin: ListedToken): bigint {
  const { chain } = coin
  const isToken = Boolean(contractOf(coin))
  if (chain === 'SOL') return isToken ? TOKEN_ACCOUNT_RENT : 0n
  if (chain === 'TRX') return isToken ? 14_000_000n : 1_100_000n
  return (evmChains[chain]?.baseFee ?? 0n) * PAYMENT_GAS
}

/** What the exchange pays to bring some coins, in units of another one. */
function deliveryCost(brought: ListedToken[], payment: ListedToken, at: number): bigint {
  const fees = brought.map((one) => {
    const { coin = '', decimals = 0 } = chainMoney[one.chain] ?? {}
    const value = arrivalFee(one) * priceOf({ symbol: coin }, at)
    return (value * 10n ** BigInt(payment.decimals)) / 10n ** BigInt(decimals)
  })
  return fees.reduce((sum, fee) => sum + fee, 0n) / priceOf(payment, at)
}

/** What the exchange brings when it pays out elsewhere. On Solana the sold coins, too, get an account. */
const broughtFor = (sold: ListedToken, paid: ListedToken) =>
  sold.chain === 'SOL' ? [sold, paid] : [paid]

/**
 * What a seller gets back who sent coins for nothing. Without the fee, a contract could take or refuse
 * what it bought by how the market went.
 */
export const returned = (sold: ListedToken, units: bigint) =>
  lessFee(units) - deliveryCost(broughtFor(sold, sold), sold, Date.now())

export type Rate = {
  boughtUnits: bigint
  /** By how much the order itself worsens its price, in hundredths of a percent. */
  impactBps: bigint
}

/** What an amount of one coin buys of another, or null when there is no market for them. */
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
  const brought = isAtOnce(sold.chain, bought.chain) ? opened : broughtFor(sold, bought)
  const value = soldUnits * soldPrice
  const depth = DEPTH_USD * 10n ** BigInt(PRICE_DIGITS + sold.decimals)
  const afterImpact = (lessFee(value) * depth) / (depth + value)
  const boughtUnits =
    (afterImpact * 10n ** BigInt(bought.decimals)) / (boughtPrice * 10n ** BigInt(sold.decimals)) -
    deliveryCost(brought, bought, at)
  return boughtUnits > 0n ? { boughtUnits, impactBps: (value * 10_000n) / (depth + value) } : null
}
