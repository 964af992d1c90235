import { isEvmChain } from '../../chains/catalogue'
import { compareAmounts, decimalText } from '../../format/amounts'
import { sameAddr } from '../send/rules/recipient'
import { ownPayments } from './ownPayments'
import { newestRecords } from './txPages'
import type { ListedTx } from './txRecords'

/** Payments to somebody that have not arrived yet, whichever phone of the account sent them. */
export async function underWay(walletId: number, chain: string, to: string): Promise<ListedTx[]> {
  const records = await newestRecords(walletId)
  return records.filter(
    (record) =>
      record.direction === 'out' &&
      record.status === 'pending' &&
      sameAddr(chain, record.to, to) &&
      // EVM chains share their addresses; any other address tells its chain.
      (record.chain === chain || !isEvmChain(chain)),
  )
}

type Wanted = { chain: string; tokenAddress: string; amount: string }

/** Whether one of them is the same payment, and this phone could make it anew for a higher fee. */
export async function canOutbid(userId: number, pending: ListedTx[], wanted: Wanted) {
  const { chain, tokenAddress, amount } = wanted
  if (!isEvmChain(chain) || pending.length === 0) return false
  const payments = await ownPayments(userId).catch(() => [])
  return payments.some(
    ({ hash, about }) =>
      about &&
      pending.some((tx) => tx.hash === hash && tx.chain === chain) &&
      sameAddr(chain, about.tokenAddress || chain, tokenAddress || chain) &&
      compareAmounts(decimalText(about.amount) ?? '0', amount) === 0,
  )
}
