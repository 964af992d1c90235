import { hkdf } from '@noble/hashes/hkdf.js'
import { sha256 } from '@noble/hashes/sha2.js'
import { utf8ToBytes } from '@noble/hashes/utils.js'
import { base64 } from '@scure/base'
import { type KeyPair, keyPairFrom } from './seal'

/** Without I, L, O and U, which are easily confused in handwriting. */
const LETTERS = '0123456789ABCDEFGHJKMNPQRSTVWXYZ'
const GROUPS = 6

/** Creates a code with 120 random bits in groups of four, such as "7K2M-…". */
export function newRecoveryCode(): string {
  const letters = [...crypto.getRandomValues(new Uint8Array(GROUPS * 4))].map(
    (byte) => LETTERS[byte % LETTERS.length],
  )
  return letters.join('').replace(/(.{4})(?=.)/g, '$1-')
}

/** Ignores the case, spaces and hyphens, and corrects similar characters. */
function normalizeRecoveryCode(typed: string): string {
  return typed
    .toUpperCase()
    .replace(/[^0-9A-Z]/g, '')
    .replace(/O/g, '0')
    .replace(/[IL]/g, '1')
}

/** The code has enough entropy, so no slow key derivation is needed. */
const derive = (code: string, purpose: 'key' | 'proof') =>
  hkdf(
    sha256,
    utf8ToBytes(normalizeRecoveryCode(code)),
    undefined,
    utf8ToBytes(`recovery 1 ${purpose}`),
    32,
  )

/** Derives the key pair. Backups need only the public key, so later wallets don't need the code. */
export const recoveryKeyPair = (code: string): KeyPair => keyPairFrom(derive(code, 'key'))

/**
 * Derives a secret that the code's owner and their phones know, but not the service. A backup without it is
 * forged.
 */
export const backupProof = (code: string): string => base64.encode(derive(code, 'proof'))
