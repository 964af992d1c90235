import { create } from 'zustand'
import { dropCache, readCache, writeCache } from '../../platform/cache'
import { cacheKey } from '../sessionCache'

export type NoticeSnooze = {
  until: number
  /** The reminders that were put off. Any other set shows again at once. */
  sig: string
}

type SnoozeState = {
  /** Whose snooze this is. */
  uid: number | null
  rec: NoticeSnooze | null
  load(uid: number): Promise<void>
  set(uid: number, rec: NoticeSnooze | null): Promise<void>
}

export const useNoticeSnooze = create<SnoozeState>()((set, get) => ({
  uid: null,
  rec: null,

  async load(uid) {
    if (get().uid === uid) return
    set({ uid, rec: null })
    const rec = await readCache<NoticeSnooze>(cacheKey.noticeSnooze(uid))
    // The user may have chosen anew, or another one may have signed in.
    if (get().uid === uid && !get().rec) set({ rec })
  },

  async set(uid, rec) {
    set({ uid, rec })
    const key = cacheKey.noticeSnooze(uid)
    await (rec ? writeCache(key, rec) : dropCache(key))
  },
}))
