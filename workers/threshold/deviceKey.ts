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
  /** How often the service cheated while signing. The count goes wherever the share goes. */
  cheats?: number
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

/** What a device says, beginning with what it is about: no sentence may pass for another. */
type Statement = ['sign' | 'box', ...(string | number)[]]

const bytesOf = (statement: Statement) => utf8ToBytes(JSON.stringify(statement))

/** Shows that whoever speaks has the wallet's key: a stolen session alone has not. */
export const signStatement = (key: DeviceKey, ...statement: Statement): string =>
  base64.encode(ed25519.sign(bytesOf(statement), derive(key, 'signature')))

export function isSigned(deviceKey: string, signature: unknown, ...statement: Statement): boolean {
  try {
    const [proof, publicKey] = [base64.decode(String(signature)), base64.decode(deviceKey)]
    return ed25519.verify(proof, bytesOf(statement), publicKey)
  } catch {
    return false // malformed
  }
}

/** A wallet's device key for the holder of a recovery code. */
export type RecoveryBox = { walletId: number; box: string; signature: string }

/** Signed, so that a stolen session alone cannot replace the backup of a wallet. */
export async function makeRecoveryBox(
  walletId: number,
  key: DeviceKey,
  recoveryKey: string,
): Promise<RecoveryBox> {
  const box = await seal(recoveryKey, key)
  return { walletId, box, signature: signStatement(key, 'box', walletId, recoveryKey, box) }
}

export const isFromDevice = (
  { walletId, box, signature }: RecoveryBox,
  recoveryKey: string,
  deviceKey: string,
) => isSigned(deviceKey, signature, 'box', walletId, recoveryKey, box)
