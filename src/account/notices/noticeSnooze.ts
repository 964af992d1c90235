import AsyncStorage from '@react-native-async-storage/async-storage'
import { create } from 'zustand'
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
    try {
      const rec = JSON.parse((await AsyncStorage.getItem(cacheKey.noticeSnooze(uid))) ?? 'null')
      // The user may have chosen anew, or another one may have signed in.
      if (get().uid === uid && !get().rec) set({ rec })
    } catch {
      // Without a readable snooze the reminders show.
    }
  },

  async set(uid, rec) {
    set({ uid, rec })
    const key = cacheKey.noticeSnooze(uid)
    const write = rec
      ? AsyncStorage.setItem(key, JSON.stringify(rec))
      : AsyncStorage.removeItem(key)
    // Unwritten, the snooze lasts as long as the app runs.
    await write.catch(() => {})
  },
}))
