import { useSession } from '../../account/session'
import { usePages } from '../../ui/usePages'
import { fetchTxPage } from '../records/txRecords'

/** The transactions of the active wallet, page by page, in the service's order. */
export function useTxPages(filter: string) {
  const walletId = useSession(({ wallet }) => (wallet?.addresses ? wallet.id : null))
  return usePages(
    walletId === null ? null : `${walletId} ${filter}`,
    async (from?: number) => {
      const page = from ?? 1
      const { items, hasMore } = await fetchTxPage(walletId ?? 0, page, filter)
      return { items, next: hasMore ? page + 1 : undefined }
    },
    ({ chain, hash }) => `${chain}:${hash}`,
  )
}

export type TxPages = ReturnType<typeof useTxPages>
