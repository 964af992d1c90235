import { randomBytes, utf8ToBytes } from '@noble/hashes/utils.js'
import { base64 } from '@scure/base'
import { KeyPageError } from '../failures'
import { callService } from '../service'
import { authenticateOwner } from '../signing/authenticateOwner'
import type { DeviceKey } from './deviceKey'
import { adoptDeviceKeys, readDeviceKey, thresholdWallets } from './deviceKeys'
import { latestCodeTimes, rememberCodeTimes } from './recoveryKeys'
import { type KeyPair, keyPairFrom, open, seal } from './seal'

type Link = { sessionId: string }
type Code = { receiverPub: string; sasSalt: string }
/**
 * Trusted addresses with their names. They are transferred, because only another phone of the user can
 * confirm them.
 */
type Trusted = [address: string, name: string | null][]
type SentKey = { walletId: number; key: DeviceKey; since?: number; trusted?: Trusted }

/** Links that wait for keys. Their secret keys exist only in the page's memory. */
const links = new Map<string, { pair: KeyPair; restored?: number[]; trusted?: Trusted }>()

export async function deviceLinkStartReceive() {
  const pair = keyPairFrom(randomBytes(32))
  const code = { receiverPub: pair.publicKey, sasSalt: base64.encode(randomBytes(16)) }
  const { sas } = await deviceLinkComputeSas(code)
  const { sessionId } = await callService<Link>('/device-link', { body: {} })
  links.set(sessionId, { pair })
  return { sessionId, ...code, sas }
}

/**
 * Calculates the short code that both screens show. An attacker could search for a key with a chosen code, so
 * the main protection is that the camera reads the key from the other screen.
 */
export async function deviceLinkComputeSas({ receiverPub, sasSalt }: Code) {
  const secret = Uint8Array.from(utf8ToBytes(receiverPub))
  const key = await crypto.subtle.importKey('raw', secret, 'PBKDF2', false, ['deriveBits'])
  const bits = await crypto.subtle.deriveBits(
    {
      name: 'PBKDF2',
      hash: 'SHA-256',
      salt: Uint8Array.from(utf8ToBytes(sasSalt)),
      iterations: 300_000,
    },
    key,
    64,
  )
  const digits = String(new DataView(bits).getBigUint64(0) % 100_000_000n).padStart(8, '0')
  return { sas: `${digits.slice(0, 4)} ${digits.slice(4)}` }
}

const expired = () => new KeyPageError('LINK_EXPIRED', '二维码已失效,请重新生成')

/** A scanned session ID must not change the path of the request. */
function linkPath(sessionId: string): string {
  if (!/^[\w-]+$/.test(sessionId)) throw expired()
  return `/device-link/${sessionId}`
}

export async function deviceLinkSend({
  userId,
  sessionId,
  receiverPub,
  trusted,
}: Link & { userId: number; receiverPub: string; trusted?: Trusted }) {
  const path = linkPath(sessionId)
  await authenticateOwner()
  const since = await latestCodeTimes(userId)
  const keys: SentKey[] = []
  for (const { id: walletId } of await thresholdWallets()) {
    const key = await readDeviceKey(userId, walletId)
    if (key) keys.push({ walletId, key, since })
  }
  if (keys.length === 0) throw new Error('这台手机上没有可发送的钱包密钥')
  // Added to the first key, because earlier versions accept only a list of keys.
  const sent = keys.map((key, index) => (index === 0 ? { ...key, trusted } : key))
  const body = { payload: await seal(receiverPub, sent) }
  await callService(path, { body })
  return { sent: keys.length }
}

export async function deviceLinkReceive({ userId, sessionId }: Link & { userId: number }) {
  const link = links.get(sessionId)
  if (!link) throw expired()
  if (!link.restored) {
    const { payload } = await callService<{ payload?: string }>(linkPath(sessionId))
    if (!payload) return { state: 'waiting' }
    const keys = await open<SentKey[]>(link.pair, payload)
    // A thief who films the QR code and has a stolen session could respond faster than the owner's phone,
    // with the key of a wallet that they added to the account. So the transfer has to contain the first
    // wallet with a backup, whose key they lack.
    const first = (await thresholdWallets()).find(({ backedUp }) => backedUp)
    const firstKey = keys.find(({ walletId }) => walletId === first?.id)
    if (first) await adoptDeviceKeys(userId, [firstKey ?? { walletId: first.id, key: null }])
    link.restored = await adoptDeviceKeys(userId, keys)
    link.trusted = keys[0]?.trusted
    await rememberCodeTimes(userId, ...keys.map(({ since }) => since))
  }
  return { state: 'done', restored: link.restored, trusted: link.trusted }
}
