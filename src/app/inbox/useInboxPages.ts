/*
 * Keeps two pieces of inbox state in step: the paged entries of one box and the unread counts that
 * the whole app reads from useInbox. A first page brings the server's counts. Marking entries as
 * read changes both locally at once and tells the server afterwards, without waiting for the
 * answer.
 */
import { useSession } from '../../account/session'
import { type InboxItem, Notifications } from '../../api/account'
import { sessionGuard } from '../../api/sessionGuard'
import { usePages } from '../../ui/usePages'
import { useInbox } from '../../wallet/home/useInbox'

export type Box = 'all' | 'tx' | 'security' | 'notice' | 'social'

const PAGE = 30

/** Loads the entries of one box in pages, and updates the app-wide unread counts. */
export function useInboxPages(box: Box, lang: 'zh' | 'en') {
  const isSignedIn = useSession(({ user }) => user !== null)
  const { change, ...pages } = usePages(
    isSignedIn ? `${box} ${lang}` : null,
    async (before?: number) => {
      // Taken before the request, so that it remembers the session that asked.
      const isSameSession = sessionGuard()
      const { list, hasMore, unreadBy } = await Notifications.list({
        box,
        limit: PAGE,
        lang,
        before,
      })
      if (!list) throw new Error('Could not load the inbox: the response has no list')
      // Later pages leave the counts alone, and so does an answer that arrives after the session
      // has changed.
      if (before === undefined && isSameSession()) useInbox.getState().setUnreadBy(unreadBy)
      return { items: list, next: hasMore ? list.at(-1)?.id : undefined }
    },
    ({ id }) => id,
  )

  const markRead = (item: InboxItem) => {
    // A second tap must not lower the count again.
    if (item.is_read) return
    change((current) =>
      current.map((other) => (other.id === item.id ? { ...other, is_read: 1 } : other)),
    )
    const { unreadBy, setUnreadBy } = useInbox.getState()
    // A box without a count is skipped, because undefined - 1 would store NaN.
    if (item.box in unreadBy) {
      setUnreadBy({ ...unreadBy, [item.box]: Math.max(0, unreadBy[item.box] - 1) })
    }
    Notifications.read(item.id).catch(() => {}) // the next load corrects it
  }

  const markAllRead = (box: Box) => {
    change((current) => current.map((item) => ({ ...item, is_read: 1 })))
    const { unreadBy, setUnreadBy } = useInbox.getState()
    // For 'all', these three become 0 and any other count keeps its value.
    const cleared = box === 'all' ? { tx: 0, security: 0, notice: 0 } : { [box]: 0 }
    setUnreadBy({ ...unreadBy, ...cleared })
    Notifications.read('all', box).catch(() => {}) // the next load corrects it
  }

  return { ...pages, markRead, markAllRead }
}
