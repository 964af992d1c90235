import type { Job, Signed } from './job'
import { NoAnswerError } from './node'

/** The app gives up 25 seconds after the last moment for a signature. */
const PATIENCE_MS = 18_000
const PAUSES_S = [2, 5, 10, 20, 40, 60, 120, 300]

/** Signed transactions of which no node has said yet whether it has them: the next try of each. */
const unsettled = new Map<string, () => Promise<void>>()

/**
 * Sends a signed transaction and answers its hash, certain or not: after a lost answer the chain may
 * have it all the same, and whoever was told that it failed would pay twice. It is sent again until a
 * node has it or refuses it. Only a refusal fails.
 */
export async function broadcast(
  job: Pick<Job, 'ensureInTime' | 'sending' | 'keep'>,
  signed: Signed,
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
      if (!arrived) throw error
    }
  }

  const { hash } = signed
  await job.keep?.(signed)
  job.ensureInTime()
  job.sending?.(hash)
  let timer: ReturnType<typeof setTimeout> | undefined
  const late = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new NoAnswerError()), PATIENCE_MS)
  })
  try {
    await Promise.race([attempt(), late])
  } catch (error) {
    if (!(error instanceof NoAnswerError)) throw error
    unsettled.set(hash, attempt)
    void sendUntilSettled(hash)
  } finally {
    clearTimeout(timer)
  }
  return hash
}

async function sendUntilSettled(hash: string): Promise<void> {
  for (const seconds of PAUSES_S) {
    await new Promise((resolve) => setTimeout(resolve, seconds * 1000))
    if ((await sendAgain(hash)) !== 'unknown') return
  }
  unsettled.delete(hash)
}

async function sendAgain(hash: string): Promise<'there' | 'refused' | 'unknown'> {
  try {
    await unsettled.get(hash)?.()
    unsettled.delete(hash)
    return 'there'
  } catch (error) {
    if (error instanceof NoAnswerError) return 'unknown'
    unsettled.delete(hash)
    return 'refused'
  }
}

/** Hashes of uncertain payments, by what was asked for. */
const uncertain = new Map<string, string>()

/**
 * Whoever asks for the same payment again, while nobody knows whether the first went out, means that
 * one: it is sent once more, and nothing new is signed unless the chain has refused it.
 */
export async function once(payment: object, pay: () => Promise<string>): Promise<string> {
  const key = JSON.stringify(payment)
  const earlier = uncertain.get(key)
  if (earlier && unsettled.has(earlier) && (await sendAgain(earlier)) !== 'refused') return earlier
  const hash = await pay()
  if (unsettled.has(hash)) uncertain.set(key, hash)
  return hash
}
