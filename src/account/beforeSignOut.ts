import { wait } from '../platform/durations'

type Farewell = () => Promise<unknown>

const TIMEOUT_MS = 3000
const callbacks = new Set<Farewell>()

/** Requests that need a valid session, such as removing the push token. */
export const beforeSignOut = (farewell: Farewell) => void callbacks.add(farewell)

/** Signing out must not take longer if the service can't be reached. */
export const runBeforeSignOut = () =>
  Promise.race([Promise.allSettled([...callbacks].map((farewell) => farewell())), wait(TIMEOUT_MS)])
