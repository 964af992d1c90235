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
      // Another user may have signed in meanwhile.
      if (useSession.getState().user?.id !== userId) return
      set({ unreadBy: { ...none, ...(page?.unreadBy ?? { tx: Number(page?.unread) || 0 }) } })
    } catch {
      // The last known counts stay.
    }
  },

  setUnreadBy(counts) {
    if (counts) set({ unreadBy: { ...none, ...counts } })
  },
}))

/** Unread entries that mark the bell: no announcements, no social ones. */
export const bellUnread = (counts: UnreadBy) => counts.tx + counts.security
