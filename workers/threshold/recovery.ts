import { keystore } from '../host'
import { callService, RefusedError } from '../service'
import { askOwner } from '../signing/askOwner'
import { type DeviceKey, makeRecoveryBox, type RecoveryBox, type RecoveryKey } from './deviceKey'
import { adoptDeviceKeys, readDeviceKey, thresholdWallets } from './deviceKeys'
import { joinKeyParts, type KeyParts } from './keyShare'
import { backupProof, newRecoveryCode, recoveryKeyPair } from './recoveryCode'
import { fetchBackups, rememberNewCode, trustedRecoveryKey } from './recoveryKeys'
import { open } from './seal'

type ForUser = { userId: number }
type WithCode = ForUser & { code: string }

type BackupReport = {
  covered: number[]
  upgraded: number[]
  skippedNoShare: { walletId: number }[]
  failed: { walletId: number; message: string }[]
  skipped: { walletId: number; reason: string }[]
}

const wrongCode = () => new Error('恢复码不正确')

/**
 * A new code. The service learns of it with the first wallet that it covers, so no account is left
 * with a code that nobody saw.
 */
export const setupRecovery = async () => ({ code: newRecoveryCode() })

export async function genRecoveryCode() {
  const code = newRecoveryCode()
  return { code, pubkey: recoveryKeyPair(code).publicKey }
}

export const addRecoveryToAllWallets = async ({ userId, code }: WithCode) =>
  backUp(userId, await rememberNewCode(userId, code))

/** Covers what the account's code does not cover yet; the code itself is not needed. */
export const oneTapBackup = async ({ userId }: ForUser) =>
  backUp(userId, await trustedRecoveryKey(userId))

async function backUp(userId: number, recoveryKey: RecoveryKey | undefined): Promise<BackupReport> {
  const report: BackupReport = {
    covered: [],
    upgraded: [],
    skippedNoShare: [],
    failed: [],
    skipped: [],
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
    if (key) await keepCodePart(userId, walletId).catch(() => undefined) // the next sign-in retries
  }
  return report
}

/**
 * Backs the wallets of this device up for a new code, which comes into force when the account is told
 * to. Answers the wallets whose keys are elsewhere: the old code goes on working for those.
 */
export async function prepareRotate({ userId, code }: WithCode) {
  const recoveryKey = await rememberNewCode(userId, code)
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
  if (own.length === 0) throw publicKey === pair.publicKey ? noWallet() : wrongCode()

  const arrivals = own.map(async ({ walletId, box }) => ({
    walletId,
    // The service can seal boxes to the code too, but not with its proof.
    key: await open<DeviceKey>(pair, box, backupProof(code)).catch(() => null),
  }))
  return { restored: await adoptDeviceKeys(userId, await Promise.all(arrivals)) }
}

const noWallet = () => new Error('未找到可恢复的钱包')

/** The code's part of the private keys, which only the code opens. */
type CodePart = { publicKey: string; part: string }
const codePartItem = (userId: number, walletId: number) => `code:${userId}:${walletId}`

async function fetchCodePart(walletId: number) {
  return callService<CodePart>(`/recovery/part/${walletId}`)
}

/** A copy on the device lets its owner export the keys even when the service is gone. */
async function keepCodePart(userId: number, walletId: number) {
  const part = JSON.stringify(await fetchCodePart(walletId))
  await keystore.set(codePartItem(userId, walletId), part)
}

async function readCodePart(userId: number, walletId: number): Promise<CodePart> {
  try {
    return await fetchCodePart(walletId)
  } catch (error) {
    const copy = await keystore.get(codePartItem(userId, walletId))
    if (!copy || (error instanceof RefusedError && error.status < 500)) throw error
    return JSON.parse(copy) as CodePart
  }
}

/** Puts the private keys together on this device, from its own part and the recovery code's. */
export async function exportPrivateKeys({
  userId,
  walletId,
  code,
}: WithCode & { walletId: number }) {
  await askOwner('确认操作,请验证指纹或人脸')
  const key = await readDeviceKey(userId, walletId)
  if (!key) throw new Error('本设备未持有该钱包的密钥分片,无法发起交易。请先恢复钱包。')
  const pair = recoveryKeyPair(code)
  const { publicKey, part } = await readCodePart(userId, walletId)
  if (publicKey !== pair.publicKey) throw wrongCode()
  const { ecdsa, taproot } = joinKeyParts(key.parts, await open<KeyParts>(pair, part))

  const { exportedKey, keysOfPrivateKey } = await import('../privatekey/derive')
  const own = Object.values(key.addresses)
  const keys = [...keysOfPrivateKey(ecdsa, 'EVM'), ...keysOfPrivateKey(taproot, 'EVM')]
    .filter(({ address }) => own.includes(address))
    .map(exportedKey)
  // EVM, Tron and two of bitcoin. Other wallets take no Solana or Sui key that was made in parts.
  if (keys.length !== 4) throw new Error('服务给出的密钥与钱包地址不符,没有导出')
  return { keys }
}
