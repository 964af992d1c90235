import { useEffect, useMemo, useRef } from 'react'
import { useStore } from 'zustand'
import { useSessionVersion } from '../api/sessionGuard'
import { useT } from '../i18n/i18n'
import { createPager, type Page } from './pager'
import { toast } from './toast'

/**
 * A long list, page by page, afresh whenever the question changes or somebody signs in or out. The
 * question names all that the list depends on; null means that there is nothing to list.
 */
export function usePages<Item, Next>(
  question: string | null,
  ask: (from?: Next) => Promise<Page<Item, Next>>,
  keyOf: (item: Item) => string | number,
) {
  'use no memo' // for the compiler neither `turn` nor `question` changes anything
  const t = useT()
  const turn = useSessionVersion()
  const latest = useRef({ ask, keyOf })
  latest.current = { ask, keyOf }

  // Each question has a pager of its own, so a late answer to an earlier one reaches nobody.
  const pager = useMemo(
    () =>
      createPager<Item, Next>(
        async (from) => latest.current.ask(from),
        (item) => latest.current.keyOf(item),
      ),
    [turn, question],
  )
  const isAsked = question !== null
  useEffect(() => {
    if (isAsked) void pager.refresh()
  }, [pager, isAsked])

  const { items, hasMore, status } = useStore(pager.store)
  const { loadMore, change } = pager

  /** For whoever pulls the list: rows from before do not tell that the newest are missing. */
  async function refresh() {
    const isKnown = pager.store.getState().items.length > 0
    if (!(await pager.refresh()) && isKnown) toast(t('加载失败,请检查网络后重试'))
  }

  return { items, hasMore, status: isAsked ? status : 'ready', refresh, loadMore, change }
}
