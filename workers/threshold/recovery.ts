import { keystore } from '../host'
import { callService, RefusedError } from '../service'
import { askOwner } from '../signing/askOwner'
import { type DeviceKey, makeRecoveryBox } from './deviceKey'
import { adoptDeviceKeys, readDeviceKey, thresholdWallets } from './deviceKeys'
import { joinKeyParts, type KeyParts } from './keyShare'
import { noteNewCode } from './newCodes'
import { newRecoveryCode, recoveryKeyPair } from './recoveryCode'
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

export async function addRecoveryToAllWallets({ userId, code }: WithCode) {
  const { publicKey } = recoveryKeyPair(code)
  await noteNewCode(userId, publicKey)
  return backUp(userId, publicKey)
}

/** Covers what the account's code does not cover yet; the code itself is not needed. */
export async function oneTapBackup({ userId }: ForUser) {
  const { pubkey } = await callService<{ pubkey?: string }>('/recovery/pubkey')
  return backUp(userId, pubkey)
}

async function backUp(userId: number, recoveryKey: string | undefined): Promise<BackupReport> {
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
        await callService('/recovery/boxes', { body: { publicKey: recoveryKey, boxes } })
        report.covered.push(walletId)
      } catch (error) {
        report.failed.push({ walletId, message: (error as Error).message })
      }
    }
    if (key) await keepCodePart(userId, walletId).catch(() => undefined) // the next sign-in retries
  }
  return report
}

/** Backs every wallet up for a new code, which comes into force when the account is told to. */
export async function prepareRotate({ userId, code }: WithCode) {
  const { publicKey } = recoveryKeyPair(code)
  const boxes = await Promise.all(
    (await thresholdWallets()).map(async ({ id }) => {
      const key = await readDeviceKey(userId, id)
      if (!key) throw new Error('有钱包的密钥不在这台手机上,请在持有全部钱包的手机上更换恢复码')
      return makeRecoveryBox(id, key, publicKey)
    }),
  )
  await noteNewCode(userId, publicKey)
  await callService('/recovery/next-boxes', { body: { publicKey, boxes } })
}

export async function restoreAllV2({ userId, code }: WithCode) {
  const pair = recoveryKeyPair(code)
  const { publicKey, boxes } = await callService<{
    publicKey?: string
    boxes: { walletId: number; box: string }[]
  }>('/recovery/boxes')
  if (!publicKey) throw new Error('这个账号还没有恢复码')
  if (publicKey !== pair.publicKey) throw wrongCode()

  const keys = boxes.map(async ({ walletId, box }) => ({
    walletId,
    key: await open<DeviceKey>(pair, box).catch(() => null),
  }))
  return { restored: await adoptDeviceKeys(userId, await Promise.all(keys)) }
}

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
  const keys = joinKeyParts(key.parts, await open<KeyParts>(pair, part))
  return { evm: { privHex: keys.ecdsa }, btcTaproot: { internalHex: keys.taproot } }
}
