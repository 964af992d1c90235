import { useCallback, useEffect, useRef, useState } from 'react'
import { type InboxItem, type InboxPage, Notifications } from '../../api/account'
import { useInbox } from '../../wallet/home/useInbox'

export type Box = 'all' | 'tx' | 'security' | 'notice' | 'social'

const PAGE = 30

/** The messages of one box, page by page, with the app-wide counters kept in step. */
export function useInboxPages(box: Box, lang: 'zh' | 'en') {
  const [items, setItems] = useState<InboxItem[]>([])
  const [hasMore, setHasMore] = useState(false)
  const [loading, setLoading] = useState<'first' | 'refresh' | 'more' | null>('first')
  // Answers to an older question are dropped.
  const generation = useRef(0)

  const loadFirst = useCallback(
    async (mode: 'first' | 'refresh') => {
      generation.current += 1
      const mine = generation.current
      if (mode === 'first') setItems([])
      setLoading(mode)
      const page: InboxPage | null = await Notifications.list({ box, limit: PAGE, lang }).catch(
        () => null, // what is on screen stays
      )
      if (mine !== generation.current) return
      if (page) {
        setItems(page.list ?? [])
        setHasMore(!!page.hasMore)
        useInbox.getState().setUnreadBy(page.unreadBy)
      }
      setLoading(null)
    },
    [box, lang],
  )

  useEffect(() => {
    void loadFirst('first')
    return () => {
      generation.current += 1
    }
  }, [loadFirst])

  const loadMore = async () => {
    const before = items.at(-1)?.id
    if (!hasMore || loading || before === undefined) return
    const mine = generation.current
    setLoading('more')
    const page = await Notifications.list({ box, limit: PAGE, lang, before }).catch(() => null)
    if (mine !== generation.current) return
    if (page) {
      setItems((now) => [...now, ...(page.list ?? [])])
      setHasMore(!!page.hasMore)
    }
    setLoading(null)
  }

  const markRead = (item: InboxItem) => {
    if (item.is_read) return
    setItems((now) => now.map((other) => (other.id === item.id ? { ...other, is_read: 1 } : other)))
    const { unreadBy, setUnreadBy } = useInbox.getState()
    if (item.box in unreadBy) {
      setUnreadBy({ ...unreadBy, [item.box]: Math.max(0, unreadBy[item.box] - 1) })
    }
    Notifications.read(item.id).catch(() => {}) // the next load tells what the service knows
  }

  const markAllRead = () => {
    setItems((now) => now.map((item) => ({ ...item, is_read: 1 })))
    const { unreadBy, setUnreadBy } = useInbox.getState()
    const cleared = box === 'all' ? { tx: 0, security: 0, notice: 0 } : { [box]: 0 }
    setUnreadBy({ ...unreadBy, ...cleared })
    Notifications.read('all', box).catch(() => {}) // as above
  }

  const refresh = () => loadFirst('refresh')
  return { items, loading, refresh, loadMore, markRead, markAllRead }
}
