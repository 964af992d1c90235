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

type ForUser = { userId: number }
type WithCode = ForUser & { code: string }

/**
 * A new code. The service learns of it with the first wallet that it covers, so no account is left
 * with a code that nobody saw.
 */
export const setupRecovery = async () => ({ code: newRecoveryCode() })

export async function genRecoveryCode() {
  const code = newRecoveryCode()
  return { code, pubkey: recoveryKeyPair(code).publicKey }
}

/** Whoever reads a new code takes all wallets along: it takes more than an unlocked phone to make one. */
async function ownersNewCode({ userId, code }: WithCode): Promise<RecoveryKey> {
  await authenticateOwner()
  return rememberNewCode(userId, code)
}

export const addRecoveryToAllWallets = async (made: WithCode) =>
  backUp(made.userId, await ownersNewCode(made))

/** Covers what the account's code does not cover yet; the code itself is not needed. */
export const oneTapBackup = async ({ userId }: ForUser) =>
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
 * Backs the wallets of this device up for a new code, which comes into force when the account is told
 * to. Answers the wallets whose keys are elsewhere: the old code goes on working for those.
 */
export async function prepareRotate({ userId, code }: WithCode) {
  const recoveryKey = await ownersNewCode({ userId, code })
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
  // The account may be a new one, and the wallets those of the one that its owner deleted.
  await callService('/recovery/reclaim', { body: { publicKey: pair.publicKey } })
  const { publicKey, boxes } = await fetchBackups()
  if (!publicKey) throw new Error('这个账号还没有恢复码')
  const own = boxes.filter((backup) => backup.publicKey === pair.publicKey)
  if (own.length === 0) {
    if (publicKey !== pair.publicKey) throw new Error('请检查恢复码是否正确,或重试。')
    // Set anew on a phone without keys, it is for later wallets.
    throw new Error(
      boxes.length > 0
        ? '这个恢复码找不回你现有的钱包,请用你以前的恢复码重试。'
        : '未找到可恢复的钱包',
    )
  }

  const arrivals = own.map(async ({ walletId, box, note }) => {
    // The service can seal boxes to the code too, but not with its proof.
    const key = await open<DeviceKey>(pair, box, backupProof(code)).catch(() => null)
    const told = key && (await readNote(key, note).catch(() => null))
    return { walletId, key: told?.publicKey === pair.publicKey ? key : null, since: told?.since }
  })
  const found = await Promise.all(arrivals)
  const restored = await adoptDeviceKeys(userId, found)
  await rememberCodeTimes(userId, ...found.map(({ since }) => since))
  return { restored }
}
