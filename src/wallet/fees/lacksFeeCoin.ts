import { compareAmounts, decimalText } from '../../format/amounts'
import type { BalanceRow } from '../balances/fetchBalances'
import { sendLimits } from '../send/rules/amount'
import { nativeAsset } from '../send/rules/source'

/**
 * Whether the wallet has too little of the chain's coin for a fee. False while the balances are
 * unknown.
 */
export function lacksFeeCoin(
  balances: readonly BalanceRow[],
  chain: string,
  fee: number,
  from?: string,
): boolean {
  const { known, available } = sendLimits(balances, nativeAsset(chain), null, from)
  return known && compareAmounts(decimalText(fee) ?? '0', available) > 0
}
