import { useCallback, useEffect, useRef, useState } from 'react'
import { useSession } from '../../account/session'
import { fetchTxPage, type ListedTx } from '../records/txRecords'

type Status = 'idle' | 'loading' | 'failed' | 'loading-more' | 'more-failed'

const keyOf = ({ chain, hash }: ListedTx) => `${chain}:${hash}`

/** The transactions of the active wallet, page by page, in the service's order. */
export function useTxPages(filter: string) {
  const walletId = useSession(({ wallet }) => (wallet?.addresses ? wallet.id : undefined))
  const [records, setRecords] = useState<ListedTx[]>([])
  const [hasMore, setHasMore] = useState(false)
  const [status, setStatus] = useState<Status>(walletId === undefined ? 'idle' : 'loading')
  const page = useRef(1)
  // An answer that an earlier wallet, filter or refresh asked for is dropped.
  const generation = useRef(0)

  const refresh = useCallback(async () => {
    generation.current += 1
    const mine = generation.current
    if (walletId === undefined) return setStatus('idle')
    setStatus('loading')
    try {
      const first = await fetchTxPage(walletId, 1, filter)
      if (mine !== generation.current) return
      page.current = 1
      setRecords(first.items)
      setHasMore(first.hasMore)
      setStatus('idle')
    } catch {
      if (mine === generation.current) setStatus('failed')
    }
  }, [walletId, filter])

  useEffect(() => {
    setRecords([])
    setHasMore(false)
    void refresh()
    return () => {
      generation.current += 1
    }
  }, [refresh])

  async function loadMore() {
    if (walletId === undefined || !hasMore || status === 'loading' || status === 'loading-more') {
      return
    }
    const mine = generation.current
    const wanted = page.current + 1
    setStatus('loading-more')
    try {
      const next = await fetchTxPage(walletId, wanted, filter)
      if (mine !== generation.current) return
      page.current = wanted
      // A transaction that came meanwhile has moved others on to this page.
      const known = new Set(records.map(keyOf))
      setRecords([...records, ...next.items.filter((tx) => !known.has(keyOf(tx)))])
      setHasMore(next.hasMore)
      setStatus('idle')
    } catch {
      if (mine === generation.current) setStatus('more-failed')
    }
  }

  return { records, hasMore, status, refresh, loadMore }
}

export type TxPages = ReturnType<typeof useTxPages>
