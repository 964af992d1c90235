import { useEffect, useRef } from 'react'
import { Notifications } from '../../api/account'
import { toast } from '../../ui/toast'
import { useInbox } from '../home/useInbox'

const MAX_AGE_MS = 60_000

async function showPayment() {
  const { list = [] } = await Notifications.list({ box: 'tx', limit: 1 })
  const newest = list.find(({ kind }) => kind === 'tx.inflow')
  if (newest && Date.now() - Date.parse(newest.created_at) < MAX_AGE_MS) toast(newest.title, 5000)
}

/** Shows an alert when money arrives while the address is visible. */
export function useIncomingPayments() {
  const unread = useInbox((inbox) => inbox.unreadBy.tx)
  const before = useRef(unread)
  useEffect(() => {
    const hasNew = unread > before.current
    before.current = unread
    if (hasNew) showPayment().catch(() => {}) // it is also in the inbox
  }, [unread])
}
