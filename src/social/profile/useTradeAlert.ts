/*
 * Finds out whether the signed-in user has a trade alert for the profile's user, and switches it
 * on or off. The alert's id is the whole state: a defined id means on, and is also what deletion
 * needs. The effect fills it from the user's list of alerts, and toggle replaces or clears it.
 */
import { useEffect, useState } from 'react'
import { useSession } from '../../account/session'
import { Social, type SocialProfile } from '../../api/social'
import { nameOf } from '../feed/nameOf'
import { requireLogin } from '../kit/requireLogin'
import { useBusy } from '../kit/useBusy'

/** News of the trades of the user whose profile is open. */
export function useTradeAlert(profile: SocialProfile) {
  const myId = useSession(({ user }) => user?.id)
  const [alertId, setAlertId] = useState<number>()
  const { busy, run } = useBusy()
  // A string, because it is compared strictly with the targetKey of the alerts and sent as one.
  const targetKey = String(profile.userId)

  useEffect(() => {
    if (!myId) return
    let isWanted = true
    Social.alerts().then(
      ({ alerts = [] }) => {
        // The list also holds other kinds, whose target may have the same key, so both fields have
        // to match.
        const alert = alerts.find(
          (one) => one.kind === 'follow_trade' && one.targetKey === targetKey,
        )
        if (isWanted) setAlertId(alert?.id)
      },
      () => {}, // the bell stays as it was
    )
    return () => {
      isWanted = false
    }
  }, [myId, targetKey])

  async function toggle() {
    if (!requireLogin()) return
    try {
      if (alertId === undefined) {
        const alert = { kind: 'follow_trade', targetKey, label: nameOf(profile) } as const
        // Turns on only when the response brings the id, while turning off shows at once.
        setAlertId((await Social.createAlert(alert)).id)
      } else {
        setAlertId(undefined)
        await Social.delAlert(alertId)
      }
    } catch {
      // alertId is still the value from the render that made this function. A failed deletion of
      // alert 7 brings back 7, a failed creation leaves undefined.
      setAlertId(alertId) // the bell says enough
    }
  }

  return { on: alertId !== undefined, busy, toggle: () => run(toggle) }
}
