import { ed25519 } from '@noble/curves/ed25519.js'
import { hkdf } from '@noble/hashes/hkdf.js'
import { sha256 } from '@noble/hashes/sha2.js'
import { randomBytes, utf8ToBytes } from '@noble/hashes/utils.js'
import { base64 } from '@scure/base'
import { type Addresses, addressesOf, type KeyParts, type KeyShare, keyPartsOf } from './keyShare'
import { lock, seal, unlock } from './seal'

/**
 * What a device keeps of a wallet, less than 1 kB. A key share is 124 kB, too much for the secure
 * store of a phone: it lies encrypted at the service, and only `secret` opens it.
 */
export type DeviceKey = {
  secret: string
  /** The service is never asked which addresses are the wallet's. */
  addresses: Addresses
  /** With the recovery code's part they give the private keys, also when the service is gone. */
  parts: KeyParts
  /** How often the service cheated while signing. The count goes wherever the share goes. */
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

/** What a device says, beginning with what it is about: no sentence may pass for another. */
export type Statement = ['sign' | 'box' | 'passkey', ...(string | number)[]]

/**
 * Shows that whoever speaks has the wallet's key: a stolen session alone has not. The digest is what
 * gets signed: a packet is long, and a signature reads its message twice.
 */
export const signStatement = (key: DeviceKey, ...statement: Statement): string =>
  base64.encode(
    ed25519.sign(sha256(utf8ToBytes(JSON.stringify(statement))), derive(key, 'signature')),
  )

/** What a phone knows of a recovery code: enough to make backups, not to open them. */
export type RecoveryKey = {
  publicKey: string
  /** See `backupProof`. */
  proof: string
  /** When the code was made, in milliseconds. */
  since: number
}

export type RecoveryBox = {
  walletId: number
  /** The wallet's device key, for the holder of the recovery code. */
  box: string
  /** The recovery key, for the other devices that have the wallet. */
  note: string
  /** A stolen session alone cannot replace the backup of a wallet. */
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
