import { dispSym, getChain } from '../../../chains/catalogue'
import { normalAddress } from '../../../chains/tokenKeys'
import {
  amountLess,
  compareAmounts,
  decimalText,
  formatBalance,
  formatCost,
} from '../../../format/amounts'
import { fmtT, type Translate } from '../../../i18n/i18n'
import { type BalanceRow, NOT_LOADED, rowKey } from '../../balances/fetchBalances'
import { type MinSend, minSend } from '../../config/clientConfig'
import type { FeeEstimate } from '../../fees/estimateFee'

/** What is being sent. The native coin has no token address. */
export type Asset = { chain: string; symbol: string; tokenAddress?: string }

/** Lending positions look like their token, but cannot be sent. */
export const isSendable = (row: BalanceRow): boolean => row.category !== 'defi'

/** Polygon's coin has an old and a new symbol. */
const assetKey = (asset: Asset) => rowKey({ ...asset, symbol: dispSym(asset.symbol) })

/** Returns the holding of exactly this asset. Other tokens can have the same symbol. */
export function findHolding(balances: readonly BalanceRow[], asset: Asset): BalanceRow | undefined {
  const key = assetKey(asset)
  return balances.find((row) => isSendable(row) && assetKey(row) === key)
}

export function isNativeCoin({ chain, symbol, tokenAddress }: Asset): boolean {
  const native = getChain(chain)?.native
  return Boolean(native) && !tokenAddress && dispSym(symbol) === dispSym(native)
}

/** Limits of the amount, as decimal texts in whole units. */
type SendLimits = {
  symbol: string
  available: string
  /** False until the balances are loaded. Until then, no amount is too high. */
  known: boolean
  native: boolean
  /** Reserved for the network fee; "0" for tokens. */
  reserve: string
  maxSendable: string
  min: MinSend | null
}

/** Returns the balance of one address. A transfer can't use the wallet's other addresses. */
function heldBy(row: BalanceRow | undefined, address: string): string {
  if (!row?.byAddress || !address) return row?.amountText ?? '0'
  return decimalText(row.byAddress[normalAddress(address)]) ?? '0'
}

export function sendLimits(
  balances: readonly BalanceRow[],
  asset: Asset,
  fee: FeeEstimate | null = null,
  from = '',
): SendLimits {
  const available = heldBy(findHolding(balances, asset), from)
  const native = isNativeCoin(asset)
  const paysFee = native && fee && dispSym(fee.symbol) === dispSym(asset.symbol)
  const reserve = (paysFee && decimalText(fee.wholeBalance ?? fee.amount)) || '0'
  return {
    symbol: dispSym(asset.symbol),
    available,
    known: balances !== NOT_LOADED,
    native,
    reserve,
    maxSendable: amountLess(available, reserve),
    min: minSend(asset.chain, native),
  }
}

/** Returns the amount for "MAX", or null if there is nothing to send. */
export function maxAmount({ available, maxSendable }: SendLimits, sponsored = false) {
  const max = sponsored ? available : maxSendable
  return max === '0' ? null : max
}

/** Returns an error if the amount is above the balance. `amount` comes from `parseAmount`. */
export function overBalance(
  amount: string | null,
  { known, available, symbol }: SendLimits,
  t: Translate,
): string | null {
  if (!amount || !known || compareAmounts(amount, available) <= 0) return null
  return fmtT(t('余额不足,可用 {n} {sym}'), { n: formatBalance(available), sym: symbol })
}

const minFigure = ({ min, symbol }: MinSend) => `${decimalText(min)} ${dispSym(symbol)}`

/** Returns the hint about the network's minimum. */
export function minSendHint({ min }: SendLimits, t: Translate): string | null {
  if (!min) return null
  return fmtT(t(MIN_HINTS[min.reason]), { amt: minFigure(min) })
}

const MIN_HINTS: Record<MinSend['reason'], string> = {
  reserve: '收款方地址若未激活,本次至少需转 {amt} · 用于激活账户',
  dust: '单笔最小约 {amt} · 低于此金额会被网络当作粉尘拒绝',
  activation: '单笔最小约 {amt}',
}

/**
 * Returns the error of an amount, or null: empty, below the network's minimum, above the balance,
 * or nothing left for the fee. Sponsored transfers need no fee.
 */
export function amountError(
  amount: string | null,
  limits: SendLimits,
  { sponsored }: { sponsored: boolean },
  t: Translate,
): string | null {
  if (!amount || amount === '0') return t('请输入金额')
  const { min, reserve, maxSendable, symbol } = limits
  if (min && compareAmounts(amount, decimalText(min.min) ?? '0') < 0) {
    return `${t('转账金额太小,本次至少需')} ${minFigure(min)}`
  }
  const balanceError = overBalance(amount, limits, t)
  if (balanceError) return balanceError
  if (reserve === '0' || sponsored || compareAmounts(amount, maxSendable) <= 0) return null
  return fmtT(t('需为网络手续费预留约 {fee} · 请把金额降到 {max} 以内'), {
    fee: `${formatCost(reserve)} ${symbol}`,
    max: `${formatBalance(maxSendable)} ${symbol}`,
  })
}
