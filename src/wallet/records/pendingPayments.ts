import { dispSym, isEvmChain } from '../../chains/catalogue'
import { sameAddr } from '../send/rules/recipient'
import { localPayments } from './localPayments'
import { newestRecords } from './txPages'
import type { ListedTx, TxRecord } from './txRecords'

type Wanted = { walletId: number; chain: string; symbol: string; to: string; amount: string }

/** The same payments that have not arrived yet, whichever phone of the account sent them. */
export async function findPending({ walletId, chain, to, ...wanted }: Wanted): Promise<ListedTx[]> {
  const records = await newestRecords(walletId)
  return records.filter(
    (record) =>
      record.direction === 'out' &&
      record.status === 'pending' &&
      sameAddr(chain, record.to, to) &&
      // EVM chains share their addresses; any other address tells its chain.
      (record.chain === chain || !isEvmChain(chain)) &&
      // The service does not name the token before a block does.
      dispSym(record.symbol) === dispSym(wanted.symbol.toUpperCase()) &&
      record.amount === Number(wanted.amount),
  )
}

/** Whether this phone could make one of them anew for a higher fee. */
export async function canReplace(
  userId: number,
  pending: Pick<TxRecord, 'chain' | 'hash'>[],
): Promise<boolean> {
  if (!pending.some(({ chain }) => isEvmChain(chain))) return false
  const payments = await localPayments(userId).catch(() => [])
  return payments.some(({ hash }) => pending.some((tx) => tx.hash === hash))
}
