import { callService } from '../service'
import { authenticateOwner } from '../signing/authenticateOwner'
import {
  type DeviceKey,
  makeRecoveryBox,
  type RecoveryBox,
  type RecoveryKey,
  readNote,
} from './deviceKey'
import { adoptDeviceKeys, readDeviceKey, thresholdWallets } from './deviceKeys'
import { backupProof, newRecoveryCode, recoveryKeyPair } from './recoveryCode'
import {
  fetchBackups,
  rememberCodeTimes,
  rememberNewCode,
  trustedRecoveryKey,
} from './recoveryKeys'
import { open } from './seal'

type UserArgs = { userId: number }
type WithCode = UserArgs & { code: string }

/**
 * Creates a new code. The service learns its public key together with the first backup, so that no account
 * has a code that nobody has seen.
 */
export const setupRecovery = async () => ({ code: newRecoveryCode() })

export async function genRecoveryCode() {
  const code = newRecoveryCode()
  return { code, pubkey: recoveryKeyPair(code).publicKey }
}

/** Requires authentication, because a new code gives access to all wallets. */
async function authenticateAndStore({ userId, code }: WithCode): Promise<RecoveryKey> {
  await authenticateOwner()
  return rememberNewCode(userId, code)
}

export const addRecoveryToAllWallets = async (args: WithCode) =>
  backUp(args.userId, await authenticateAndStore(args))

/** Adds missing backups for the account's code. The code itself isn't needed. */
export const oneTapBackup = async ({ userId }: UserArgs) =>
  backUp(userId, await trustedRecoveryKey(userId))

async function backUp(userId: number, recoveryKey: RecoveryKey | undefined) {
  const report = {
    covered: [] as number[],
    skippedNoShare: [] as { walletId: number }[],
    failed: [] as { walletId: number; message: string }[],
    skipped: [] as { walletId: number; reason: string }[],
  }
  for (const { id: walletId, backedUp } of await thresholdWallets()) {
    const key = await readDeviceKey(userId, walletId)
    if (!recoveryKey) {
      report.skipped.push({ walletId, reason: 'no-recovery-pubkey' })
    } else if (backedUp) {
      report.skipped.push({ walletId, reason: 'already-v3-recovery' })
    } else if (!key) {
      report.skippedNoShare.push({ walletId })
    } else {
      try {
        const boxes = [await makeRecoveryBox(walletId, key, recoveryKey)]
        const { publicKey } = recoveryKey
        await callService('/recovery/boxes', { body: { publicKey, boxes } })
        report.covered.push(walletId)
      } catch (error) {
        report.failed.push({ walletId, message: (error as Error).message })
      }
    }
  }
  return report
}

/**
 * Creates backups for a new code, which the service activates later. Returns the wallets whose keys are on
 * other devices. Their old code stays valid.
 */
export async function prepareRotate({ userId, code }: WithCode) {
  const recoveryKey = await authenticateAndStore({ userId, code })
  const boxes: RecoveryBox[] = []
  const left: number[] = []
  for (const { id } of await thresholdWallets()) {
    const key = await readDeviceKey(userId, id)
    if (key) boxes.push(await makeRecoveryBox(id, key, recoveryKey))
    else left.push(id)
  }
  const { publicKey } = recoveryKey
  await callService('/recovery/next-boxes', { body: { publicKey, boxes } })
  return { left }
}

export async function restoreAllV2({ userId, code }: WithCode) {
  const pair = recoveryKeyPair(code)
  // Restores the wallets of an account that the user deleted and created again.
  await callService('/recovery/reclaim', { body: { publicKey: pair.publicKey } })
  const { publicKey, boxes } = await fetchBackups()
  if (!publicKey) throw new Error('这个账号还没有恢复码')
  const matching = boxes.filter((backup) => backup.publicKey === pair.publicKey)
  if (matching.length === 0) {
    if (publicKey !== pair.publicKey) throw new Error('请检查恢复码是否正确,或重试。')
    // The code was created on a phone without keys, so it restores only later wallets.
    throw new Error(
      boxes.length > 0
        ? '这个恢复码找不回你现有的钱包,请用你以前的恢复码重试。'
        : '未找到可恢复的钱包',
    )
  }

  const loaded = matching.map(async ({ walletId, box, note }) => {
    // The service could create a backup for the code, too, but not with the code's proof.
    const key = await open<DeviceKey>(pair, box, backupProof(code)).catch(() => null)
    const noted = key && (await readNote(key, note).catch(() => null))
    return { walletId, key: noted?.publicKey === pair.publicKey ? key : null, since: noted?.since }
  })
  const found = await Promise.all(loaded)
  const restored = await adoptDeviceKeys(userId, found)
  await rememberCodeTimes(userId, ...found.map(({ since }) => since))
  return { restored }
}
