import { wait } from '../../src/platform/durations'
import { keystore } from '../host'
import { callService } from '../service'
import { authenticateOwner } from '../signing/authenticateOwner'
import type { DeviceKey } from './deviceKey'
import { readDeviceKey } from './deviceKeys'
import { joinKeyParts, type KeyParts } from './keyShare'
import { recoveryKeyPair } from './recoveryCode'
import { codeMadeHere, fetchBackups, trustedAmong } from './recoveryKeys'
import { open } from './seal'

/** The recovery code's part of a wallet's private keys, which only the code opens. */
type CodePart = { publicKey: string; part: string }

const itemOf = (userId: number, walletId: number) => `code:${userId}:${walletId}`
const fetchPart = (walletId: number) => callService<CodePart>(`/recovery/part/${walletId}`)

async function readCopy(userId: number, walletId: number): Promise<CodePart | null> {
  const item = await keystore.get(itemOf(userId, walletId))
  return item ? (JSON.parse(item) as CodePart) : null
}

/**
 * Keeps the code's part of each wallet that can be used here: with it the owner gets the keys also when
 * the service is gone, refuses or lies. It is fetched once, and anew when the code has been replaced.
 */
export async function keepCodeParts(userId: number): Promise<void> {
  const backups = await fetchBackups()
  const inForce = await trustedAmong(userId, backups).catch(() => undefined) // a stranger's, perhaps

  async function keep(walletId: number) {
    const key = await readDeviceKey(userId, walletId)
    const copy = await readCopy(userId, walletId)
    const isReplaced =
      copy?.publicKey !== inForce?.publicKey &&
      backups.boxes.some((one) => one.walletId === walletId && one.publicKey === inForce?.publicKey)
    if (!key || (copy && !isReplaced)) return

    const part = await fetchPart(walletId)
    if (copy && part.publicKey !== inForce?.publicKey) return
    // Whether it is the right part can be told only while the code itself is at hand.
    const code = await codeMadeHere(userId, part.publicKey)
    if (code) await joinKeys(key, part, code)
    await keystore.set(itemOf(userId, walletId), JSON.stringify(part))
  }
  await Promise.allSettled([...new Set(backups.boxes.map(({ walletId }) => walletId))].map(keep))
}

/** A dead line can take long to say so, and the copy is here. */
const TIMEOUT_MS = 5_000

/** Puts the private keys together on this device, from its own part and the recovery code's. */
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
  // Another phone may have replaced the code a moment ago.
  await Promise.race([keepCodeParts(userId).catch(() => undefined), wait(TIMEOUT_MS)])
  const part = (await readCopy(userId, walletId)) ?? (await fetchPart(walletId))
  if (part.publicKey !== recoveryKeyPair(code).publicKey)
    throw new Error('请检查恢复码是否正确,或重试。')
  try {
    return { keys: await joinKeys(key, part, code) }
  } catch (failure) {
    // Only one that gives the keys takes this one's place: without the service it is the last.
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
  const own = Object.values(addresses)
  const keys = [...keysOfPrivateKey(ecdsa, 'EVM'), ...keysOfPrivateKey(taproot, 'EVM')]
    .filter(({ address }) => own.includes(address))
    .map(exportedKey)
  // EVM, Tron and two of bitcoin. Other wallets take no Solana or Sui key that was made in parts.
  if (keys.length !== 4) throw new Error('服务给出的密钥与钱包地址不符,没有导出')
  return keys
}
