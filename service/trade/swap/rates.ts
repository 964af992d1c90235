import { parseUnits } from 'viem'
import { TOKEN_ACCOUNT_RENT } from '../../chains/solana/accounts'
import { coinBySymbol } from '../../wallet/coins'
import { priceAt } from '../../wallet/prices'
import type { ListedToken } from '../../wallet/tokens'

/** Digits behind the point of a price while it is reckoned with. */
const PRICE_DIGITS = 12

/** The fee of the exchange, in hundredths of a percent. */
export const FEE_BPS = 20n

const LAMPORTS = 10n ** 9n

/** How much the market holds on either side, in US dollars: what is more than a crumb moves it. */
const DEPTH_USD = 5_000_000n

const lessFee = (units: bigint) => (units * (10_000n - FEE_BPS)) / 10_000n

const priceOf = ({ symbol }: { symbol: string }, at: number) => {
  const coin = coinBySymbol(symbol)
  return coin ? parseUnits(priceAt(coin, at).toFixed(PRICE_DIGITS), PRICE_DIGITS) : 0n
}

/**
 * What a coin's receivers cost the exchange, in units of `payment`: it opens an account for each token on
 * Solana, and whoever closes that gets the money.
 */
function openingCost(coins: ListedToken[], payment: ListedToken, at: number): bigint {
  const tokens = coins.filter(({ chain, address }) => chain === 'SOL' && address !== 'NATIVE')
  const value = BigInt(tokens.length) * TOKEN_ACCOUNT_RENT * priceOf({ symbol: 'SOL' }, at)
  return (value * 10n ** BigInt(payment.decimals)) / (priceOf(payment, at) * LAMPORTS)
}

/**
 * What a seller gets back who sent coins for nothing. Without the fee, a contract could take or refuse
 * what it bought by how the market went.
 */
export const returned = (sold: ListedToken, units: bigint) =>
  lessFee(units) - openingCost([sold, sold], sold, Date.now())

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
): Rate | null {
  const [soldPrice, boughtPrice] = [priceOf(sold, at), priceOf(bought, at)]
  if (!soldPrice || !boughtPrice) return null
  const value = soldUnits * soldPrice
  const depth = DEPTH_USD * 10n ** BigInt(PRICE_DIGITS + sold.decimals)
  const afterImpact = (lessFee(value) * depth) / (depth + value)
  const boughtUnits =
    (afterImpact * 10n ** BigInt(bought.decimals)) / (boughtPrice * 10n ** BigInt(sold.decimals)) -
    (sold.chain === bought.chain ? 0n : openingCost([sold, bought], bought, at))
  return boughtUnits > 0n ? { boughtUnits, impactBps: (value * 10_000n) / (depth + value) } : null
}
