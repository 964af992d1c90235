import { ed25519 } from '@noble/curves/ed25519.js'
import { hkdf } from '@noble/hashes/hkdf.js'
import { sha256 } from '@noble/hashes/sha2.js'
import { randomBytes, utf8ToBytes } from '@noble/hashes/utils.js'
import { base64 } from '@scure/base'
import { type Addresses, addressesOf, type KeyParts, type KeyShare, keyPartsOf } from './keyShare'
import { lock, seal, unlock } from './seal'

/**
 * The device's key for a wallet, less than 1 kB. A key share has 124 kB, which is too long for the secure
 * store of a phone. The service stores it encrypted with `secret`.
 */
export type DeviceKey = {
  secret: string
  /** Stored, so that the service can't provide wrong addresses. */
  addresses: Addresses
  /** Together with the recovery code's part, they give the private keys, even without the service. */
  parts: KeyParts
  /** Number of invalid messages from the service during signatures. It has to be transferred with the key. */
  cheats?: number
}

const derive = ({ secret }: DeviceKey, purpose: 'share' | 'signature' | 'note') =>
  hkdf(sha256, base64.decode(secret), undefined, utf8ToBytes(purpose), 32)

export const newDeviceKey = (share: KeyShare): DeviceKey => ({
  secret: base64.encode(randomBytes(32)),
  addresses: addressesOf(share),
  parts: keyPartsOf(share),
})

export const lockShare = (key: DeviceKey, share: KeyShare) => lock(derive(key, 'share'), share)
export const unlockShare = (key: DeviceKey, locked: string) =>
  unlock<KeyShare>(derive(key, 'share'), locked)

export const devicePublicKey = (key: DeviceKey) =>
  base64.encode(ed25519.getPublicKey(derive(key, 'signature')))

/**
 * Combines the parts of a statement. It starts with its purpose, so that no statement is valid for another
 * one.
 */
export type Statement = ['sign' | 'box' | 'passkey', ...(string | number)[]]

/**
 * Signs a statement to prove that this device has the wallet's key, which a thief with a stolen session
 * lacks. Signs a digest, because messages are long and the signature would read them twice.
 */
export const signStatement = (key: DeviceKey, ...statement: Statement): string =>
  base64.encode(
    ed25519.sign(sha256(utf8ToBytes(JSON.stringify(statement))), derive(key, 'signature')),
  )

/** A phone's data about a recovery code. Sufficient to create backups, but not to open them. */
export type RecoveryKey = {
  publicKey: string
  /** See `backupProof`. */
  proof: string
  /** Time when the code was created, in milliseconds. */
  since: number
}

export type RecoveryBox = {
  walletId: number
  /** The device's key, encrypted for the recovery code. */
  box: string
  /** The recovery key, encrypted for other devices with this wallet. */
  note: string
  /** Prevents a thief with a stolen session from replacing the backup. */
  signature: string
}

export async function makeRecoveryBox(
  walletId: number,
  key: DeviceKey,
  recoveryKey: RecoveryKey,
): Promise<RecoveryBox> {
  const { publicKey, proof } = recoveryKey
  const box = await seal(publicKey, key, proof)
  const note = await lock(derive(key, 'note'), recoveryKey)
  return {
    walletId,
    box,
    note,
    signature: signStatement(key, 'box', walletId, publicKey, box, note),
  }
}

export const readNote = (key: DeviceKey, note: string) =>
  unlock<RecoveryKey>(derive(key, 'note'), note)
