import { ApiError } from '../../api/ApiError'
import { Recovery } from '../../api/account'
import { mpc2 } from '../keys/bridge'
import { useSession } from '../session'

/** Between two attempts to reach the service again. */
const PAUSE_MS = 3000

/**
 * Replaces the account's recovery code and answers the new one. The old code works until the
 * service has agreed, so a failure leaves everything as it was.
 */
export async function rotateRecoveryCode(tempToken: string, onSilence: () => void) {
  await useSession.getState().ensurePasskeySession()
  const next = await mpc2.call<{ code: string; pubkey: string }>('genRecoveryCode')

  const { user, wallets } = useSession.getState()
  if (wallets.some(({ scheme }) => scheme === 'dkls23_2of3')) {
    // The backup itself says what is missing.
    await mpc2.call('ensurePasskey', { deviceName: 'Zelvian Wallet' }, 120_000).catch(() => {})
    await mpc2.call('prepareRotate', { userId: user?.id, code: next.code }, 180_000)
  }
  await putInForce(next.pubkey, tempToken, onSilence)
  return next.code
}

/**
 * Goes on until the service has clearly answered. When only its answer gets lost, the old code is
 * already worthless: calling that a failure would leave the user without any code that works.
 */
export async function putInForce(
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
      const inForce = await keyInForce()
      if (inForce === pubkey) return
      if (failure instanceof ApiError && inForce !== 'unknown') throw failure
    }
    onSilence()
    await new Promise((resolve) => setTimeout(resolve, pauseMs))
  }
}

async function keyInForce(): Promise<string | null | undefined> {
  try {
    return (await Recovery.getPubkey()).pubkey
  } catch (failure) {
    // A refusal is an answer too: somebody who was signed out meanwhile changes nothing any more.
    return failure instanceof ApiError && failure.status < 500 ? null : 'unknown'
  }
}
