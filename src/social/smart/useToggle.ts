import { requireLogin } from '../../account/requireLogin'
import { useBusy } from '../../ui/useBusy'

/**
 * Follows, subscriptions and likes: a tap shows at once and is taken back if the service refuses.
 * Further taps on the same button wait for that.
 */
export function useToggle(show: (on: boolean) => void, send: (on: boolean) => Promise<unknown>) {
  const { busy, run } = useBusy()

  async function change(on: boolean) {
    show(on)
    try {
      await send(on)
    } catch {
      show(!on) // the button says enough
    }
  }

  return { busy, change: (on: boolean) => requireLogin() && void run(() => change(on)) }
}
