import { wait } from '../../src/platform/durations'
/** Waits until `look` returns something. After the timeout, throws the message of `why`. */
export async function waitFor<Found>(
  look: () => Found | undefined,
  why: () => string,
): Promise<Found> {
  const end = Date.now() + 60_000
  while (Date.now() < end) {
    const found = look()
    if (found) return found
    await wait(50)
  }
  throw new Error(why())
}
