import { wait } from '../../src/platform/durations'
import type { Job, Signed } from './job'
import { NoAnswerError } from './node'

/** The app gives up 25 seconds after the last moment for a signature. */
const BROADCAST_TIMEOUT_MS = 18_000
const RETRY_DELAYS_S = [2, 5, 10, 20, 40, 60, 120, 300]

/**
 * Sends a signed transaction and answers its hash, certain or not: after a lost answer the chain may
 * have it all the same, and whoever was told that it failed would pay twice. It is sent again until a
 * node has it or refuses it. Only a refusal fails.
 */
export async function broadcast(
  { ensureInTime, sending, became }: Pick<Job, 'ensureInTime' | 'sending' | 'became'>,
  { hash }: Signed,
  send: () => Promise<unknown>,
  hasArrived: () => Promise<boolean>,
): Promise<string> {
  async function attempt(): Promise<void> {
    try {
      await send()
    } catch (error) {
      // Nodes refuse what they have already, too. Without a word on that nobody knows.
      const arrived = await hasArrived().catch((silence) => {
        if (silence instanceof NoAnswerError) throw silence
        return false
      })
      if (!arrived) {
        if (!(error instanceof NoAnswerError)) became?.(hash, 'refused')
        throw error
      }
    }
    became?.(hash, 'sent')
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
    became?.(hash, 'refused') // by nobody, but it did not go out
    throw error
  }
  sending?.(hash)
  let timer: ReturnType<typeof setTimeout> | undefined
  const late = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new NoAnswerError()), BROADCAST_TIMEOUT_MS)
  })
  try {
    await Promise.race([attempt(), late])
  } catch (error) {
    if (!(error instanceof NoAnswerError)) throw error
    void sendUntilSettled()
  } finally {
    clearTimeout(timer)
  }
  return hash
}
