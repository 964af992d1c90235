/*
 * Provides the state and the switch of a bell for one watched target. The id of the matching alert
 * is kept as the answer of a load, so findAlert sets it at first and toggle changes it afterwards.
 * The bell is on while an id is known, and busy during the load and each change.
 */
import { requireLogin } from '../../../account/requireLogin'
import { useSession } from '../../../account/session'
import { type NewAlert, Social } from '../../../api/social'
import { useBusy } from '../../../ui/useBusy'
import { useLoad } from '../../../ui/useLoad'

/**
 * Price alerts are left out: they also have a direction and a threshold, which the search by kind
 * and target doesn't compare.
 */
type Watched = Exclude<NewAlert, { kind: 'price' }>

/** Switches the alerts for a trader. Disabled until the current state is loaded. */
export function useAlertBell(watched: Watched) {
  const { kind, targetKey } = watched
  const userId = useSession(({ user }) => user?.id)
  const { busy, run } = useBusy()

  async function findAlert(): Promise<number | undefined> {
    // Signed out, the load is ready without a request. The bell is then enabled, and a tap leads
    // to the login.
    if (!userId) return undefined
    // A failed request counts as no alerts, so the load still becomes ready.
    const { alerts = [] } = await Social.alerts().catch(() => ({ alerts: [] }))
    return alerts.find((alert) => alert.kind === kind && alert.targetKey === targetKey)?.id
  }
  const { load, change } = useLoad<number | undefined>(`${userId} ${kind} ${targetKey}`, findAlert)
  // Undefined both during the load and without an alert; busy tells the two apart.
  const alertId = load.status === 'ready' ? load.answer : undefined

  async function toggle() {
    if (!requireLogin()) return
    try {
      if (alertId === undefined) {
        const { id } = await Social.createAlert(watched)
        change(() => id)
      } else {
        change(() => undefined)
        await Social.delAlert(alertId)
      }
    } catch {
      // alertId is the value from before the tap, so this undoes the early switch-off of a failed
      // deletion.
      change(() => alertId) // the bell shows the failure
    }
  }

  return {
    on: alertId !== undefined,
    busy: busy || load.status !== 'ready',
    toggle: () => void run(toggle),
  }
}
