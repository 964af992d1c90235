import { wait } from '../platform/durations'

type SignOutTask = () => Promise<unknown>

const TIMEOUT_MS = 3000
const callbacks = new Set<SignOutTask>()

/** Requests that need a valid session, such as removing the push token. */
export const beforeSignOut = (farewell: SignOutTask) => void callbacks.add(farewell)

/** Signing out must not take longer if the service can't be reached. */
export const runBeforeSignOut = () =>
  Promise.race([Promise.allSettled([...callbacks].map((farewell) => farewell())), wait(TIMEOUT_MS)])
