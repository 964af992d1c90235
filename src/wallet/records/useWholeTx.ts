import { useEffect, useState } from 'react'
import { useSession } from '../../account/session'
import { fetchTxHistory, type ListedTx, type TxRecord } from './txRecords'

/** A push names little more than the hash of a transaction: the history knows the rest. */
export function useWholeTx(tx: Partial<TxRecord>): Partial<TxRecord> {
  const { hash, ts } = tx
  const walletId = useSession((session) => session.wallet?.id)
  const [listed, setListed] = useState<ListedTx>()

  useEffect(() => {
    if (!hash || ts || walletId === undefined) return
    let current = true
    fetchTxHistory(walletId).then((records) => {
      if (current) setListed(records.find((record) => record.hash === hash))
    })
    return () => {
      current = false
    }
  }, [hash, ts, walletId])

  return listed && listed.hash === hash ? { ...tx, ...listed } : tx
}
