import { useSession } from '../account/session'
import { hydrateChains } from '../chains/hydrateChains'
import { hydrateTrustedHosts } from '../dapp/trustedHosts'
import { initI18n } from '../i18n/i18n'
import { wait } from '../platform/durations'
import { fontsSettled } from '../platform/fonts'
import { hydrateClientConfig } from '../wallet/config/clientConfig'

const withTimeout = (limitMs: number, task: Promise<unknown>) => Promise.race([task, wait(limitMs)])

/** Resolves when the stored session has been read. */
const sessionRestored = () =>
  new Promise<void>((resolve) => {
    if (!useSession.getState().loading) return resolve()
    const stop = useSession.subscribe(({ loading }) => {
      if (loading) return
      stop()
      resolve()
    })
  })

async function initialize() {
  void hydrateTrustedHosts()
  void hydrateChains()
  void hydrateClientConfig()
  void useSession.getState().bootstrap()
  // A blank screen is better than a flash of the wrong language, but only for a few seconds.
  await Promise.all([
    withTimeout(5000, initI18n()),
    withTimeout(500, sessionRestored()),
    fontsSettled,
  ])
}

let initialized: Promise<void> | undefined

/**
 * Loads language, session and configuration once, from their caches. Resolves when the first screen can
 * render without changing right afterwards.
 */
export function startUp(): Promise<void> {
  initialized ??= initialize()
  return initialized
}
