import { wait } from '../platform/durations'

type Farewell = () => Promise<unknown>

const TIMEOUT_MS = 3000
const callbacks = new Set<Farewell>()

/** For what the service has to hear from somebody who is still signed in. */
export const beforeSignOut = (farewell: Farewell) => void callbacks.add(farewell)

/** Out of reach of the service, nobody waits for long. */
export const runBeforeSignOut = () =>
  Promise.race([Promise.allSettled([...callbacks].map((farewell) => farewell())), wait(TIMEOUT_MS)])
