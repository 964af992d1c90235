import { useSession } from '../account/session'
import { hydrateChains } from '../chains/hydrateChains'
import { hydrateTrustedHosts } from '../dapp/trustedHosts'
import { initI18n } from '../i18n/i18n'
import { wait } from '../platform/durations'
import { fontsSettled } from '../platform/fonts'
import { hydrateClientConfig } from '../wallet/config/clientConfig'

const within = (limitMs: number, work: Promise<unknown>) => Promise.race([work, wait(limitMs)])

/** Who is signed in, as far as the device knows it. */
const sessionKnown = () =>
  new Promise<void>((resolve) => {
    if (!useSession.getState().loading) return resolve()
    const stop = useSession.subscribe(({ loading }) => {
      if (loading) return
      stop()
      resolve()
    })
  })

async function begin() {
  void hydrateTrustedHosts()
  void hydrateChains()
  void hydrateClientConfig()
  void useSession.getState().bootstrap()
  // Rather nothing for a while than the wrong language; but a spinner says more than nothing.
  await Promise.all([within(5000, initI18n()), within(500, sessionKnown()), fontsSettled])
}

let begun: Promise<void> | undefined

/**
 * Starts what the whole app stands on, once; each part begins from its cache or defaults. Resolves
 * when the first screen can be drawn as it will stay.
 */
export function startUp(): Promise<void> {
  begun ??= begin()
  return begun
}
