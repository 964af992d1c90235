import { dispSym, isEvmChain } from '../../chains/catalogue'
import { sameAddr } from '../send/rules/recipient'
import { localPayments } from './localPayments'
import { newestRecords } from './txPages'
import type { ListedTx, TxRecord } from './txRecords'

type Wanted = { walletId: number; chain: string; symbol: string; to: string; amount: string }

/** Returns equal pending transactions, from all devices of the account. */
export async function findPending({ walletId, chain, to, ...wanted }: Wanted): Promise<ListedTx[]> {
  const records = await newestRecords(walletId)
  return records.filter(
    (record) =>
      record.direction === 'out' &&
      record.status === 'pending' &&
      sameAddr(chain, record.to, to) &&
      // EVM chains share addresses. Other addresses belong to one chain.
      (record.chain === chain || !isEvmChain(chain)) &&
      // The service knows the token's address only after confirmation.
      dispSym(record.symbol) === dispSym(wanted.symbol.toUpperCase()) &&
      record.amount === Number(wanted.amount),
  )
}

/** Whether this phone signed one of them, so that it can replace it with a higher fee. */
export async function canReplace(
  userId: number,
  pending: Pick<TxRecord, 'chain' | 'hash'>[],
): Promise<boolean> {
  if (!pending.some(({ chain }) => isEvmChain(chain))) return false
  const payments = await localPayments(userId).catch(() => [])
  return payments.some(({ hash }) => pending.some((tx) => tx.hash === hash))
}
