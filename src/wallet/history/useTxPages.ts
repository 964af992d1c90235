/*
 * Lists the active wallet's transactions through `usePages` and polls those still pending. Polling
 * writes a final status into the same paged list through `change`, so a row updates in place
 * without fetching its page again.
 */
import { useFocusEffect } from '@react-navigation/native'
import { useCallback } from 'react'
import { useSession } from '../../account/session'
import { repeatWhileVisible } from '../../platform/repeatWhileVisible'
import { usePages } from '../../ui/usePages'
import { askTxStatus } from '../records/askTxStatus'
import { fetchTxPage } from '../records/txPages'
import type { ListedTx } from '../records/txRecords'

const POLL_MS = 6000

const keyOf = ({ chain, hash }: ListedTx) => `${chain}:${hash}`

/** The transactions of the active wallet, page by page, in the service's order. */
export function useTxPages(filter: string) {
  const walletId = useSession(({ wallet }) => (wallet?.addresses ? wallet.id : null))
  // The key is null without a wallet that has addresses, and otherwise differs for each pair of
  // wallet and filter.
  const pages = usePages(
    walletId === null ? null : `${walletId} ${filter}`,
    async (from?: number) => {
      // Pages count from 1: after page 1, `next` is 2 if there is more, else undefined.
      const page = from ?? 1
      const { items, hasMore } = await fetchTxPage(walletId ?? 0, page, filter)
      return { items, next: hasMore ? page + 1 : undefined }
    },
    keyOf,
  )
  usePendingStatus(pages)
  return pages
}

/** Polls the status of pending transactions while the list is visible. */
function usePendingStatus({
  items,
  change,
}: Pick<ReturnType<typeof usePages<ListedTx, number>>, 'items' | 'change'>) {
  const pending = items.filter(({ status }) => status === 'pending')
  // `pending` is a new array on each render, so the effect depends on this string and restarts
  // only when the pending set changes.
  const names = pending.map(keyOf).join()
  useFocusEffect(
    useCallback(() => {
      if (!names) return
      return repeatWhileVisible(async () => {
        for (const tx of pending) {
          // A failed request gives undefined here, which skips this transaction until the next
          // round.
          const status = (await askTxStatus(tx.chain, tx.hash).catch(() => null))?.status
          if (status !== 'confirmed' && status !== 'failed') continue
          change((listed) =>
            listed.map((row) => (keyOf(row) === keyOf(tx) ? { ...row, status } : row)),
          )
        }
      }, POLL_MS)
    }, [names, change]),
  )
}

export type TxPages = ReturnType<typeof useTxPages>
