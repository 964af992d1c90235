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

/** What is left of an amount when the exchange has taken its fee. */
export const lessFee = (units: bigint) => (units * (10_000n - FEE_BPS)) / 10_000n

/**
 * Coins that go to or come from another chain need an account of their own for each token of Solana.
 * The exchange opens it, and whoever closes it gets that money.
 */
function accountsFor(sold: ListedToken, bought: ListedToken): bigint {
  if (sold.chain === bought.chain) return 0n
  const tokens = [sold, bought].filter(
    ({ chain, address }) => chain === 'SOL' && address !== 'NATIVE',
  )
  return BigInt(tokens.length) * TOKEN_ACCOUNT_RENT
}

const priceOf = ({ symbol }: { symbol: string }, at: number) => {
  const coin = coinBySymbol(symbol)
  return coin ? parseUnits(priceAt(coin, at).toFixed(PRICE_DIGITS), PRICE_DIGITS) : 0n
}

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
  const opened = accountsFor(sold, bought) * priceOf({ symbol: 'SOL' }, at)
  const rest = afterImpact - (opened * 10n ** BigInt(sold.decimals)) / LAMPORTS
  const boughtUnits =
    (rest * 10n ** BigInt(bought.decimals)) / (boughtPrice * 10n ** BigInt(sold.decimals))
  return boughtUnits > 0n ? { boughtUnits, impactBps: (value * 10_000n) / (depth + value) } : null
}
