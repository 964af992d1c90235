/*
 * Loads the transaction history page by page, converts the rows and mixes in the payments stored
 * on this device. newestRecords and fetchTxHistory both build on fetchTxPage, but only the latter
 * hides a failed request.
 */
import { Tx } from '../../api/wallet'
import { withLocalRecords } from './localRecords'
import { type ListedTx, toTxRecord } from './txRecords'

type TxPage = { items: ListedTx[]; hasMore: boolean; total: number }

export const TX_PAGE_SIZE = 30

/** Pages count from 1. The filter is a category, or "all". */
export async function fetchTxPage(
  walletId: number,
  page: number,
  filter = 'all',
  pageSize = TX_PAGE_SIZE,
): Promise<TxPage> {
  const category = filter === 'all' ? null : filter
  const answer = await Tx.list(page, pageSize, walletId, category)
  const total = Number(answer.total ?? 0) || 0
  // With 30 rows a page and a total of 61, page 2 has more because 60 < 61. A missing total counts
  // as 0 and ends the list.
  const hasMore = page * pageSize < total
  const listed = (answer.list ?? []).map(toTxRecord)
  // Local payments are outgoing, so other categories leave them out.
  const isOwnToo = page === 1 && (filter === 'all' || filter === 'out')
  return {
    items: isOwnToo ? await withLocalRecords(walletId, listed, !hasMore) : listed,
    hasMore,
    total,
  }
}

/** The newest records. */
export const newestRecords = async (walletId: number): Promise<ListedTx[]> =>
  (await fetchTxPage(walletId, 1, 'all', 60)).items

/** Returns an empty list if the request fails. */
export const fetchTxHistory = (walletId: number) => newestRecords(walletId).catch(() => [])
