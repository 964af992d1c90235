import { hkdf } from '@noble/hashes/hkdf.js'
import { sha256 } from '@noble/hashes/sha2.js'
import { utf8ToBytes } from '@noble/hashes/utils.js'
import { base64 } from '@scure/base'
import { type KeyPair, keyPairFrom } from './seal'

/** No I, L, O or U: nothing that handwriting confuses. */
const LETTERS = '0123456789ABCDEFGHJKMNPQRSTVWXYZ'
const GROUPS = 6

/** 120 random bits in groups of four, such as "7K2M-…". */
export function newRecoveryCode(): string {
  const letters = [...crypto.getRandomValues(new Uint8Array(GROUPS * 4))].map(
    (byte) => LETTERS[byte % LETTERS.length],
  )
  return letters.join('').replace(/(.{4})(?=.)/g, '$1-')
}

/** Forgives letter case, blanks, missing hyphens and look-alikes. */
function normalizeRecoveryCode(typed: string): string {
  return typed
    .toUpperCase()
    .replace(/[^0-9A-Z]/g, '')
    .replace(/O/g, '0')
    .replace(/[IL]/g, '1')
}

/** The code is random enough that no slow derivation is needed. */
const derive = (code: string, purpose: 'key' | 'proof') =>
  hkdf(
    sha256,
    utf8ToBytes(normalizeRecoveryCode(code)),
    undefined,
    utf8ToBytes(`recovery 1 ${purpose}`),
    32,
  )

/** Wallets are backed up with the public half, so later ones need no code. */
export const recoveryKeyPair = (code: string): KeyPair => keyPairFrom(derive(code, 'key'))

/**
 * Known to the code's holder and to the phones that back wallets up with it, but not to the service:
 * a backup made without it is a forgery.
 */
export const backupProof = (code: string): string => base64.encode(derive(code, 'proof'))
