import { wait } from '../../src/platform/durations'
/**
 * Polls `find` until it returns something. After the timeout, throws an error with the text of
 * `describeFailure`.
 */
export async function waitFor<Found>(
  find: () => Found | undefined,
  describeFailure: () => string,
): Promise<Found> {
  const end = Date.now() + 60_000
  while (Date.now() < end) {
    const found = find()
    if (found) return found
    await wait(50)
  }
  throw new Error(describeFailure())
}
