import { useEffect, useMemo } from 'react'
import { useNow } from '../../ui/useNow'
import { useSession } from '../session'
import { computeNotices, signatureOf } from './computeNotices'
import { useNoticeSnooze } from './noticeSnooze'

const SNOOZE_MS = 3 * 24 * 60 * 60 * 1000

/** The notices of the signed-in user. `visible` leaves out those that were put off. */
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
