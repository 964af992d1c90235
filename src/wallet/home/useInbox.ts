import { create } from 'zustand'
import { useSession } from '../../account/session'
import { Notifications, type UnreadBy } from '../../api/account'

const none: UnreadBy = { tx: 0, security: 0, notice: 0, social: 0 }

type Inbox = {
  unreadBy: UnreadBy
  refresh(): Promise<void>
  setUnreadBy(counts?: Partial<UnreadBy> | null): void
}

export const useInbox = create<Inbox>()((set) => ({
  unreadBy: none,

  async refresh() {
    const userId = useSession.getState().user?.id
    if (userId === undefined) return set({ unreadBy: none })
    try {
      const page = await Notifications.list({ box: 'all', limit: 1 })
      // The counts belong to whoever asked.
      if (useSession.getState().user?.id !== userId) return
      set({ unreadBy: { ...none, ...(page?.unreadBy ?? { tx: Number(page?.unread) || 0 }) } })
    } catch {
      // The bell keeps what it last knew.
    }
  },

  setUnreadBy(counts) {
    if (counts) set({ unreadBy: { ...none, ...counts } })
  },
}))

/** Announcements and social news never light the bell. */
export const bellUnread = (counts: UnreadBy) => counts.tx + counts.security
