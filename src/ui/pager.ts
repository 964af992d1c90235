import { createStore } from 'zustand/vanilla'

/** `next` is what the service wants to hear for the page after this one; without it there is none. */
export type Page<Item, Next> = { items: Item[]; next?: Next }

export type Pages<Item> = {
  items: Item[]
  hasMore: boolean
  status: 'loading' | 'refreshing' | 'loadingMore' | 'failed' | 'moreFailed' | 'ready'
}

/** Holds the pages of one list. Another question takes another pager. */
export function createPager<Item, Next>(
  ask: (from?: Next) => Promise<Page<Item, Next>>,
  keyOf: (item: Item) => string | number,
) {
  const store = createStore<Pages<Item>>(() => ({ items: [], hasMore: false, status: 'loading' }))
  let next: Next | undefined
  let asked = 0

  /** Answers whether the page came, or was no longer wanted. */
  async function load(from?: Next): Promise<boolean> {
    asked += 1
    const mine = asked
    const isMore = from !== undefined
    const { items } = store.getState()
    const busy = isMore ? 'loadingMore' : items.length > 0 ? 'refreshing' : 'loading'
    store.setState({ status: busy })
    try {
      const page = await ask(from)
      if (mine !== asked) return true
      const known = isMore ? store.getState().items : []
      // What came in meanwhile has moved others on to this page.
      const keys = new Set(known.map(keyOf))
      const fresh = page.items.filter((item) => !keys.has(keyOf(item)))
      next = page.next
      store.setState({
        items: [...known, ...fresh],
        hasMore: next !== undefined,
        status: 'ready',
      })
      return true
    } catch {
      if (mine !== asked) return true
      store.setState({ status: isMore ? 'moreFailed' : 'failed' })
      return false
    }
  }

  return {
    store,

    /** The first page, anew. What is listed stays until it is there. */
    refresh: () => load(),

    async loadMore() {
      const { status } = store.getState()
      const isBusy = status === 'loading' || status === 'refreshing' || status === 'loadingMore'
      if (!isBusy && next !== undefined) await load(next)
    },

    /** Changes what is listed. */
    change: (update: (items: Item[]) => Item[]) =>
      store.setState(({ items }) => ({ items: update(items) })),
  }
}
