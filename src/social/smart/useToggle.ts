import { requireLogin } from '../../account/requireLogin'
import { useBusy } from '../../ui/useBusy'

/**
 * Follows, subscriptions and likes: a tap shows at once and is taken back if the service refuses.
 * One at a time.
 */
export function useToggle<Key extends string | number>(
  show: (key: Key, on: boolean) => void,
  send: (key: Key, on: boolean) => Promise<unknown>,
) {
  const { busy, run } = useBusy()

  async function change(key: Key, on: boolean) {
    show(key, on)
    try {
      await send(key, on)
    } catch {
      show(key, !on) // the button says enough
    }
  }

  return {
    busy,
    change: (key: Key, on: boolean) => requireLogin() && void run(() => change(key, on)),
  }
}
