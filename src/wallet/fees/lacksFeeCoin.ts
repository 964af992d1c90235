import { compareAmounts, decimalText } from '../../format/amounts'
import type { BalanceRow } from '../balances/fetchBalances'
import { sendLimits } from '../send/rules/amount'
import { nativeAsset } from '../send/rules/source'

/** Whether the chain's coin does not reach for a fee. Of a wallet that nobody has seen yet: no. */
export function lacksFeeCoin(
  balances: readonly BalanceRow[],
  chain: string,
  fee: number,
  from?: string,
): boolean {
  const { known, available } = sendLimits(balances, nativeAsset(chain), null, from)
  return known && compareAmounts(decimalText(fee) ?? '0', available) > 0
}
