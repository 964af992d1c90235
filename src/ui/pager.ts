import { createStore } from 'zustand/vanilla'

/** `next` is the cursor of the next page, or undefined on the last page. */
export type Page<Item, Next> = { items: Item[]; next?: Next }

export type Pages<Item> = {
  items: Item[]
  hasMore: boolean
  status: 'loading' | 'refreshing' | 'loadingMore' | 'failed' | 'moreFailed' | 'ready'
}

/** Stores the pages of one list. Other parameters need another pager. */
export function createPager<Item, Next>(
  ask: (from?: Next) => Promise<Page<Item, Next>>,
  keyOf: (item: Item) => string | number,
) {
  const store = createStore<Pages<Item>>(() => ({ items: [], hasMore: false, status: 'loading' }))
  let next: Next | undefined
  let latestRequest = 0

  /** Returns false if the request failed. A late response is ignored. */
  async function load(from?: Next): Promise<boolean> {
    latestRequest += 1
    const request = latestRequest
    const isMore = from !== undefined
    const { items } = store.getState()
    const busy = isMore ? 'loadingMore' : items.length > 0 ? 'refreshing' : 'loading'
    store.setState({ status: busy })
    try {
      const page = await ask(from)
      if (request !== latestRequest) return true
      const current = isMore ? store.getState().items : []
      // New items on the server have moved some known ones to this page.
      const keys = new Set(current.map(keyOf))
      const fresh = page.items.filter((item) => !keys.has(keyOf(item)))
      next = page.next
      store.setState({
        items: [...current, ...fresh],
        hasMore: next !== undefined,
        status: 'ready',
      })
      return true
    } catch {
      if (request !== latestRequest) return true
      store.setState({ status: isMore ? 'moreFailed' : 'failed' })
      return false
    }
  }

  return {
    store,

    /** Reloads the first page. The current items stay until it has loaded. */
    refresh: () => load(),

    async loadMore() {
      const { status } = store.getState()
      const isBusy = status === 'loading' || status === 'refreshing' || status === 'loadingMore'
      if (!isBusy && next !== undefined) await load(next)
    },

    /** Changes the loaded items. */
    change: (update: (items: Item[]) => Item[]) =>
      store.setState(({ items }) => ({ items: update(items) })),
  }
}
