import { ApiError } from '../../api/ApiError'
import { Recovery } from '../../api/account'
import { wait } from '../../platform/durations'

/** Between two attempts to reach the service again. */
const PAUSE_MS = 3000

/**
 * Goes on until the service has clearly answered. When only its answer gets lost, the old code is
 * already worthless: calling that a failure would leave the user without any code that works.
 */
export async function activateRecoveryCode(
  pubkey: string,
  tempToken: string,
  onSilence: () => void,
  pauseMs = PAUSE_MS,
) {
  for (;;) {
    try {
      await Recovery.rotate(tempToken, pubkey)
      return
    } catch (failure) {
      const inForce = await activeKey()
      if (inForce === pubkey) return
      if (failure instanceof ApiError && inForce !== 'unknown') throw failure
    }
    onSilence()
    await wait(pauseMs)
  }
}

async function activeKey(): Promise<string | null | undefined> {
  try {
    return (await Recovery.getPubkey()).pubkey
  } catch (failure) {
    // A refusal is an answer too: somebody who was signed out meanwhile changes nothing any more.
    return failure instanceof ApiError && failure.status < 500 ? null : 'unknown'
  }
}
