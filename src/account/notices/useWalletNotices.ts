/*
 * Computes the notices for the signed-in user's wallets and hides the snoozable ones while a
 * snooze lasts. The snooze lives in a shared store backed by the cache: an effect loads it when
 * the user changes, `snooze` writes it, and each render compares it with the current notices.
 */
import { useEffect, useMemo } from 'react'
import { create } from 'zustand'
import { dropCache, readCache, writeCache } from '../../platform/cache'
import { DAY } from '../../platform/durations'
import { useNow } from '../../ui/useNow'
import { useSession } from '../session'
import { cacheKey } from '../sessionCache'
import { computeNotices, signatureOf } from './computeNotices'

type NoticeSnooze = {
  until: number
  /** The snoozed set of reminders. Any other set appears immediately. */
  sig: string
}

type SnoozeState = {
  /** The user who snoozed it. */
  uid: number | null
  rec: NoticeSnooze | null
  load(uid: number): Promise<void>
  set(uid: number, rec: NoticeSnooze | null): Promise<void>
}

const useNoticeSnooze = create<SnoozeState>()((set, get) => ({
  uid: null,
  rec: null,

  async load(uid) {
    // `uid` is set as soon as a load begins, so other components using the hook don't read the
    // cache again for the same user.
    if (get().uid === uid) return
    // Clearing the record first keeps the previous user's snooze from applying during the read.
    set({ uid, rec: null })
    const rec = await readCache<NoticeSnooze>(cacheKey.noticeSnooze(uid))
    // The user may have snoozed again, or another user may have signed in.
    if (get().uid === uid && !get().rec) set({ rec })
  },

  async set(uid, rec) {
    // The store is updated before the cache, so the notices hide without waiting for the write.
    set({ uid, rec })
    const key = cacheKey.noticeSnooze(uid)
    await (rec ? writeCache(key, rec) : dropCache(key))
  },
}))

const SNOOZE_MS = 3 * DAY

/** Returns the notices of the signed-in user. `visible` excludes snoozed ones. */
export function useWalletNotices() {
  const userId = useSession((session) => session.user?.id)
  const wallet = useSession((session) => session.wallet)
  const wallets = useSession((session) => session.wallets)
  const { uid, rec, load, set } = useNoticeSnooze()
  const now = useNow()

  useEffect(() => {
    if (userId !== undefined) void load(userId)
  }, [userId, load])

  const all = useMemo(
    () => (userId === undefined ? [] : computeNotices(wallet, wallets)),
    [userId, wallet, wallets],
  )
  const sig = signatureOf(all)
  // The record has to match the user, the set of reminders and the time. A snooze at time T lasts
  // until T + 3 days, but a different `sig` ends it at once.
  const snoozed = sig !== '' && uid === userId && rec !== null && rec.sig === sig && rec.until > now

  return {
    all,
    visible: snoozed ? all.filter(({ snoozable }) => !snoozable) : all,
    snoozed,
    canSnooze: sig !== '',
    snooze() {
      if (userId !== undefined && sig) void set(userId, { until: Date.now() + SNOOZE_MS, sig })
    },
  }
}
