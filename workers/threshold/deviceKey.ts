import { ed25519 } from '@noble/curves/ed25519.js'
import { hkdf } from '@noble/hashes/hkdf.js'
import { sha256 } from '@noble/hashes/sha2.js'
import { randomBytes, utf8ToBytes } from '@noble/hashes/utils.js'
import { base64 } from '@scure/base'
import { type KeyParts, type KeyShare, keyPartsOf } from './keyShare'
import { pack, unpack } from './packet'
import { decrypt, encrypt, seal } from './seal'

/**
 * What a device keeps of a wallet, 220 bytes. A key share is 124 kB, too much for the secure store of
 * a phone: it lies encrypted at the service, and only `secret` opens it.
 */
export type DeviceKey = {
  secret: string
  /** With the recovery code's part they give the private keys, also when the service is gone. */
  parts: KeyParts
}

const derive = ({ secret }: DeviceKey, purpose: 'share' | 'signature') =>
  hkdf(sha256, base64.decode(secret), undefined, utf8ToBytes(purpose), 32)

export const newDeviceKey = (share: KeyShare): DeviceKey => ({
  secret: base64.encode(randomBytes(32)),
  parts: keyPartsOf(share),
})

export const lockShare = async (key: DeviceKey, share: KeyShare) =>
  base64.encode(await encrypt(derive(key, 'share'), utf8ToBytes(pack(share))))

export const unlockShare = async (key: DeviceKey, locked: string) =>
  unpack<KeyShare>(
    new TextDecoder().decode(await decrypt(derive(key, 'share'), base64.decode(locked))),
  )

export const devicePublicKey = (key: DeviceKey) =>
  base64.encode(ed25519.getPublicKey(derive(key, 'signature')))

/** A wallet's device key for the holder of a recovery code. */
export type RecoveryBox = { walletId: number; box: string; signature: string }

const statement = (walletId: number, publicKey: string, box: string) =>
  utf8ToBytes(JSON.stringify([walletId, publicKey, box]))

/** Signed, so that a stolen session alone cannot replace the backup of a wallet. */
export async function makeRecoveryBox(
  walletId: number,
  key: DeviceKey,
  recoveryKey: string,
): Promise<RecoveryBox> {
  const box = await seal(recoveryKey, key)
  const signature = ed25519.sign(statement(walletId, recoveryKey, box), derive(key, 'signature'))
  return { walletId, box, signature: base64.encode(signature) }
}

export function isFromDevice(
  { walletId, box, signature }: RecoveryBox,
  recoveryKey: string,
  deviceKey: string,
): boolean {
  try {
    return ed25519.verify(
      base64.decode(signature),
      statement(walletId, recoveryKey, box),
      base64.decode(deviceKey),
    )
  } catch {
    return false // malformed
  }
}
