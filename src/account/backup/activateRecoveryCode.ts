import { ApiError } from '../../api/ApiError'
import { Recovery } from '../../api/account'
import { wait } from '../../platform/durations'

/** Time between two attempts to reach the service. */
const RETRY_DELAY_MS = 3000

/**
 * Repeats the request until the service gives a clear answer. If only the response was lost, the old code no
 * longer works, and reporting a failure would leave the user without a valid code.
 */
export async function activateRecoveryCode(
  pubkey: string,
  tempToken: string,
  onSilence: () => void,
  pauseMs = RETRY_DELAY_MS,
) {
  for (;;) {
    try {
      await Recovery.rotate(tempToken, pubkey)
      return
    } catch (failure) {
      const currentKey = await activeKey()
      if (currentKey === pubkey) return
      if (failure instanceof ApiError && currentKey !== 'unknown') throw failure
    }
    onSilence()
    await wait(pauseMs)
  }
}

async function activeKey(): Promise<string | null | undefined> {
  try {
    return (await Recovery.getPubkey()).pubkey
  } catch (failure) {
    // A rejection is a clear answer, too: after a sign-out on another device, nothing can change any more.
    return failure instanceof ApiError && failure.status < 500 ? null : 'unknown'
  }
}
