import { useSession } from '../account/session'
import { hydrateChains } from '../chains/hydrateChains'
import { hydrateTrustedHosts } from '../dapp/trustedHosts'
import { initI18n } from '../i18n/i18n'
import { fontsSettled } from '../platform/fonts'
import { hydrateClientConfig } from '../wallet/config/clientConfig'

/** So long a start may show nothing but the sign of the app. */
const PATIENCE_MS = 500

/** Who is signed in, as far as the device knows it. */
const sessionKnown = () =>
  new Promise<void>((resolve) => {
    const look = () => !useSession.getState().loading && resolve()
    useSession.subscribe(look)
    look()
  })

async function begin() {
  void hydrateTrustedHosts()
  void hydrateChains()
  void hydrateClientConfig()
  void useSession.getState().bootstrap()
  await Promise.race([
    Promise.all([initI18n(), fontsSettled, sessionKnown()]),
    new Promise((resolve) => setTimeout(resolve, PATIENCE_MS)),
  ])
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
