import { requireLogin } from '../../account/requireLogin'
import { useBusy } from '../../ui/useBusy'

/**
 * An optimistic update for follows, subscriptions and likes. Reverts it if the request fails, and ignores
 * taps until then.
 */
export function useToggle(show: (on: boolean) => void, send: (on: boolean) => Promise<unknown>) {
  const { busy, run } = useBusy()

  async function change(on: boolean) {
    show(on)
    try {
      await send(on)
    } catch {
      show(!on) // the button shows the failure
    }
  }

  return { busy, change: (on: boolean) => requireLogin() && void run(() => change(on)) }
}
