import type { GasQuote, SwapRoute, SwapToken } from '../../api/wallet'
import { dispSym, getChain } from '../../chains/catalogue'
import { amountLess, compareAmounts, fromBaseUnits, toBaseUnits } from '../../format/amounts'
import type { BalanceRow } from '../../wallet/balances/fetchBalances'
import type { ClientConfig } from '../../wallet/config/clientConfig'
import { defaultMaxFee } from '../../wallet/fees/agreedFee'
import { findHolding } from '../../wallet/send/rules/amount'
import { nativeAsset } from '../../wallet/send/rules/source'
import { figure, isPositive } from './amountEntry'
import { GAS_MIN } from './engine'

/** Amounts are decimal text in whole units. */
type Payment = {
  chain: string
  isCross: boolean
  token: SwapToken | null
  amount: string
  /** The balances of the token and of the chain's own coin. */
  balance: string
  coinBalance: string
  /** Reserves the whole usual fee when coins are sold, not half of it. */
  keepsFee?: boolean
}

export const nativeSymbol = (chain: string) => dispSym(getChain(chain)?.native)

const half = (amount: string) => fromBaseUnits(toBaseUnits(amount, 18) / 2n, 18)

/** Returns the reserve for network fees, and the rest that can be spent. */
export function reserveOf(payment: Omit<Payment, 'amount'>, config: ClientConfig['swap']) {
  const { chain, isCross, token, balance, keepsFee } = payment
  const gasMin = figure(config.gasMin[chain] ?? GAS_MIN[chain])
  if (!token?.isNative) return { gasMin, reserve: gasMin, spendable: balance }
  const crossReserve = config.crossNativeReserve[chain]
  const onOne = keepsFee ? gasMin : half(gasMin)
  const reserve = !isCross ? onOne : crossReserve ? figure(crossReserve) : gasMin
  return { gasMin, reserve, spendable: amountLess(balance, reserve) }
}

/**
 * Converts the network fee, which the review shows in dollars, to the chain's coin. A wrong coin price could turn
 * a few cents into a fortune, so an unusual fee is treated as unknown.
 */
export function shownFee({ gasUsd }: SwapRoute, chain: string, balances: readonly BalanceRow[]) {
  const coin = findHolding(balances, nativeAsset(chain))
  return coin?.usd && gasUsd ? defaultMaxFee(chain, (gasUsd * coin.amount) / coin.usd) : undefined
}

/** Whether the network fee is more than a tenth of the payment. */
export const isFeeHigh = ({ gasUsd, amountInUsd }: SwapRoute) =>
  !!gasUsd && !!amountInUsd && gasUsd > amountInUsd / 10

export type Shortage = 'none' | 'token' | 'fee'

/** Returns what the wallet has too little of: the token, or the coin for the fee. */
export function shortageOf(
  payment: Payment,
  config: ClientConfig['swap'],
  isSponsored: boolean,
): Shortage {
  const { token, amount, balance, coinBalance } = payment
  if (!token || !isPositive(amount)) return 'none'
  if (compareAmounts(amount, balance) > 0) return 'token'
  if (isSponsored) return 'none'
  const { gasMin, reserve } = reserveOf(payment, config)
  const isShort = token.isNative
    ? compareAmounts(amountLess(balance, amount), reserve) < 0
    : compareAmounts(coinBalance, gasMin) < 0
  return isShort ? 'fee' : 'none'
}

/** Estimates the fee that the service is asked to pay. An approval costs about as much as the swap. */
export const sponsoredFee = (chain: string, token: SwapToken | null) =>
  fromBaseUnits(toBaseUnits(figure(GAS_MIN[chain]), 18) * (token?.isNative ? 1n : 2n), 18)

/** Whether the wallet has the token but no coin for the fee. */
export const lacksCoin = ({ chain, token, coinBalance }: Payment, config: ClientConfig['swap']) =>
  !!token &&
  !token.isNative &&
  compareAmounts(coinBalance, figure(config.gasMin[chain] ?? GAS_MIN[chain])) < 0

const REFUSALS = new Map([
  ['INSUFFICIENT_BALANCE', '费包余额不足,本次由你的余额支付网络费'],
  ['OVER_DAILY_CAP', '今日代付额度已用完,本次由你的余额支付网络费'],
  ['PASSKEY_REQUIRED', '需先启用 passkey 才能使用代付,本次自付网络费'],
  ['ACCOUNT_TOO_NEW', '账户过新暂不可代付,本次由你的余额支付网络费'],
])

/** Says who pays the network fee, as a Chinese source text. Empty while unknown. */
export function sponsorshipText(quote: GasQuote | null): string {
  if (!quote) return ''
  if (!quote.ok) return REFUSALS.get(quote.code ?? '') ?? '本次由你的余额支付网络费'
  return quote.mode === 'free'
    ? '本次网络费由 Zelvian 免费代付'
    : '本次网络费由 Zelvian 代付,从费包扣除'
}
