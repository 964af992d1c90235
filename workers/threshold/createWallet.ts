import { progress, type Run } from '../host'
import { listWallets } from '../listWallets'
import { callService, sessionToken } from '../service'
import { authenticateOwner } from '../signing/authenticateOwner'
import { devicePublicKey, lockShare, makeRecoveryBox, newDeviceKey } from './deviceKey'
import { addDeviceKey } from './deviceKeys'
import type { KeyRounds } from './keyRounds'
import { newRecoveryCode } from './recoveryCode'
import { rememberNewCode, trustedRecoveryKey } from './recoveryKeys'

type NewWallet = { userId: number; hdIndex: number; label: string }

export async function createWallet(
  rounds: KeyRounds,
  { userId, hdIndex, label }: NewWallet,
  run: Run,
) {
  const token = sessionToken() // The user may sign in to another account meanwhile.
  const { existing, made } = await step('dkg', async () => {
    const existing = await trustedRecoveryKey(userId, token)
    // Later wallets use the same code, so only the owner may see it.
    if (!existing && (await listWallets(token)).length > 0) await authenticateOwner()
    return { existing, made: await rounds.createKeys(token) }
  })
  const { walletId, creation, share, last } = made

  return step('finalize', async () => {
    const recoveryCode = existing ? undefined : newRecoveryCode()
    const recoveryKey = existing ?? (await rememberNewCode(userId, recoveryCode as string))

    // Store the device's key before the wallet exists, so that no wallet is ever without one.
    const deviceKey = newDeviceKey(share)
    await addDeviceKey(userId, walletId, deviceKey)
    const finish = {
      walletId,
      creation,
      packet: last,
      label,
      hdIndex,
      device: {
        lockedShare: await lockShare(deviceKey, share),
        publicKey: devicePublicKey(deviceKey),
      },
      backup: {
        publicKey: recoveryKey.publicKey,
        boxes: [await makeRecoveryBox(walletId, deviceKey, recoveryKey)],
      },
    }
    // The app has stopped waiting. If the wallet were created now, the user's retry would create a second
    // one.
    run.ensureInTime()
    await callService('/threshold/create/finish', { token, body: finish })
    return { walletId, recoveryCode }
  })
}

async function step<Result>(
  name: Parameters<typeof progress>[0],
  work: () => Promise<Result>,
): Promise<Result> {
  progress(name, 'active')
  try {
    const result = await work()
    progress(name, 'done')
    return result
  } catch (error) {
    progress(name, 'failed', error instanceof Error ? error.message : undefined)
    throw error
  }
}
