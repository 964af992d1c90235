import { wait } from '../../src/platform/durations'
import type { Job, Signed } from './job'
import { NoAnswerError } from './node'

/** The app stops waiting 25 seconds after the last moment for a signature. */
const BROADCAST_TIMEOUT_MS = 18_000
const RETRY_DELAYS_S = [2, 5, 10, 20, 40, 60, 120, 300]

/**
 * Broadcasts a signed transaction and returns its hash, even if the response is lost: the chain may have
 * the transaction, and a user who is told that it failed would pay twice. Retries until a node has
 * it or refuses it. Throws only after a refusal.
 */
export async function broadcast(
  {
    ensureInTime,
    onSending,
    onStateChange,
  }: Pick<Job, 'ensureInTime' | 'onSending' | 'onStateChange'>,
  { hash }: Signed,
  send: () => Promise<unknown>,
  hasArrived: () => Promise<boolean>,
): Promise<string> {
  async function attempt(): Promise<void> {
    try {
      await send()
    } catch (error) {
      // Nodes also refuse transactions that they already have.
      const arrived = await hasArrived().catch((lookupError) => {
        if (lookupError instanceof NoAnswerError) throw lookupError
        return false
      })
      if (!arrived) {
        if (!(error instanceof NoAnswerError)) onStateChange?.(hash, 'refused')
        throw error
      }
    }
    onStateChange?.(hash, 'sent')
  }

  async function sendUntilSettled(): Promise<void> {
    for (const seconds of RETRY_DELAYS_S) {
      await wait(seconds * 1000)
      const isSettled = await attempt().then(
        () => true,
        (error) => !(error instanceof NoAnswerError),
      )
      if (isSettled) return
    }
  }

  try {
    ensureInTime()
  } catch (error) {
    onStateChange?.(hash, 'refused') // it was never sent
    throw error
  }
  onSending?.(hash)
  let timer: ReturnType<typeof setTimeout> | undefined
  const timeout = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new NoAnswerError()), BROADCAST_TIMEOUT_MS)
  })
  try {
    await Promise.race([attempt(), timeout])
  } catch (error) {
    if (!(error instanceof NoAnswerError)) throw error
    void sendUntilSettled()
  } finally {
    clearTimeout(timer)
  }
  return hash
}
