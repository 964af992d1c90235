import { wait } from '../../src/platform/durations'
import { keystore } from '../host'
import { callService } from '../service'
import { authenticateOwner } from '../signing/authenticateOwner'
import type { DeviceKey } from './deviceKey'
import { readDeviceKey } from './deviceKeys'
import { joinKeyParts, type KeyParts } from './keyShare'
import { recoveryKeyPair } from './recoveryCode'
import { fetchBackups, trustedAmong, unseenCode } from './recoveryKeys'
import { open } from './seal'

/** The recovery code's part of the private keys, encrypted for the code. */
type CodePart = { publicKey: string; part: string }

const itemOf = (userId: number, walletId: number) => `code:${userId}:${walletId}`
const fetchPart = (walletId: number) => callService<CodePart>(`/recovery/part/${walletId}`)

async function readCopy(userId: number, walletId: number): Promise<CodePart | null> {
  const item = await keystore.get(itemOf(userId, walletId))
  return item ? (JSON.parse(item) as CodePart) : null
}

/**
 * Stores the code's part of each wallet on this device, so that the owner can export the private keys even if
 * the service is gone or refuses. Loaded once, and again after the code was replaced.
 */
export async function keepCodeParts(userId: number): Promise<void> {
  const backups = await fetchBackups()
  // possibly a wallet that a thief has added
  const activeKey = await trustedAmong(userId, backups).catch(() => undefined)

  async function keep(walletId: number) {
    const key = await readDeviceKey(userId, walletId)
    const copy = await readCopy(userId, walletId)
    const isReplaced =
      copy?.publicKey !== activeKey?.publicKey &&
      backups.boxes.some(
        (backup) => backup.walletId === walletId && backup.publicKey === activeKey?.publicKey,
      )
    if (!key || (copy && !isReplaced)) return

    const part = await fetchPart(walletId)
    if (copy && part.publicKey !== activeKey?.publicKey) return
    // Only the recovery code can show whether the part is correct, so an existing copy stays.
    const code = await unseenCode(userId, part.publicKey)
    if (code) await joinKeys(key, part, code)
    await keystore.set(itemOf(userId, walletId), JSON.stringify(part))
  }
  await Promise.allSettled([...new Set(backups.boxes.map(({ walletId }) => walletId))].map(keep))
}

/** Try the stored copy first, because a broken connection can take long to fail. */
const TIMEOUT_MS = 5_000

/** Combines this device's part of the private keys with the recovery code's part. */
export async function exportPrivateKeys({
  userId,
  walletId,
  code,
}: {
  userId: number
  walletId: number
  code: string
}) {
  await authenticateOwner()
  const key = await readDeviceKey(userId, walletId)
  if (!key) throw new Error('本设备未持有该钱包的密钥分片,无法发起交易。请先恢复钱包。')
  // Another phone may have just replaced the code.
  await Promise.race([keepCodeParts(userId).catch(() => undefined), wait(TIMEOUT_MS)])
  const part = (await readCopy(userId, walletId)) ?? (await fetchPart(walletId))
  if (part.publicKey !== recoveryKeyPair(code).publicKey)
    throw new Error('请检查恢复码是否正确,或重试。')
  try {
    return { keys: await joinKeys(key, part, code) }
  } catch (failure) {
    // Replace the stored copy only with a part that works, because it may be the last one.
    const other = await fetchPart(walletId).catch(() => Promise.reject(failure))
    const keys = await joinKeys(key, other, code)
    await keystore.set(itemOf(userId, walletId), JSON.stringify(other))
    return { keys }
  }
}

async function joinKeys({ parts, addresses }: DeviceKey, { part }: CodePart, code: string) {
  const codeParts = await open<KeyParts>(recoveryKeyPair(code), part)
  const { ecdsa, taproot } = joinKeyParts(parts, codeParts)
  const { exportedKey, keysOfPrivateKey } = await import('../privatekey/derive')
  const addressValues = Object.values(addresses)
  const keys = [...keysOfPrivateKey(ecdsa, 'EVM'), ...keysOfPrivateKey(taproot, 'EVM')]
    .filter(({ address }) => addressValues.includes(address))
    .map(exportedKey)
  // EVM, Tron and both Bitcoin keys. Other wallets can't import split Solana and Sui keys.
  if (keys.length !== 4) throw new Error('服务给出的密钥与钱包地址不符,没有导出')
  return keys
}
