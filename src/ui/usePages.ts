import { useEffect, useMemo, useRef } from 'react'
import { useStore } from 'zustand'
import { useSessionVersion } from '../api/sessionGuard'
import { useT } from '../i18n/i18n'
import { createPager, type Page } from './pager'
import { toast } from './toast'

/**
 * Pagination for infinite scrolling: loads a list page by page, and reloads it if `key` or the session changes. The key contains all
 * parameters of the list, or is null to wait.
 */
export function usePages<Item, Next>(
  key: string | null,
  ask: (from?: Next) => Promise<Page<Item, Next>>,
  keyOf: (item: Item) => string | number,
) {
  'use no memo' // the React compiler would drop `session` and `key`
  const t = useT()
  const session = useSessionVersion()
  const latest = useRef({ ask, keyOf })
  latest.current = { ask, keyOf }

  // Each key has its own pager, so a late response to an earlier request is ignored.
  const pager = useMemo(
    () =>
      createPager<Item, Next>(
        async (from) => latest.current.ask(from),
        (item) => latest.current.keyOf(item),
      ),
    [session, key],
  )
  const isEnabled = key !== null
  useEffect(() => {
    if (isEnabled) void pager.refresh()
  }, [pager, isEnabled])

  const { items, hasMore, status } = useStore(pager.store)
  const { loadMore, change } = pager

  /** For pull to refresh. If it fails, the old rows stay, so a toast tells the user. */
  async function refresh() {
    const hasItems = pager.store.getState().items.length > 0
    if (!(await pager.refresh()) && hasItems) toast(t('加载失败,请检查网络后重试'))
  }

  return { items, hasMore, status: isEnabled ? status : 'ready', refresh, loadMore, change }
}
