import { useSession } from '../../account/session'
import { answerOf, useLoad } from '../../ui/useLoad'
import { fetchTxHistory } from './txPages'
import type { TxRecord } from './txRecords'

/** Pushes contain little more than the hash. Loads the rest from the history. */
export function useWholeTx(tx: Partial<TxRecord>): Partial<TxRecord> {
  const { hash, ts } = tx
  const walletId = useSession((session) => session.wallet?.id) ?? 0
  const { load } = useLoad(hash && !ts && walletId ? `${walletId} ${hash}` : null, async () =>
    (await fetchTxHistory(walletId)).find((record) => record.hash === hash),
  )
  return { ...tx, ...answerOf(load) }
}
