import { sha256 } from '@noble/hashes/sha2.js'
import { keccak_256 } from '@noble/hashes/sha3.js'
import type { Hashing } from './signer'

const functions: Record<Hashing, (bytes: Uint8Array) => Uint8Array> = {
  keccak256: keccak_256,
  sha256,
  doubleSha256: (bytes) => sha256(sha256(bytes)),
}

/** The 32 bytes that an ECDSA signature covers. */
export function digestOf(bytes: Uint8Array, hashing: Hashing): Uint8Array {
  // Bitcoin signs the hash of a hash, in some wallets with the key that Tron uses.
  if (hashing === 'sha256' && bytes.length === 32) throw new Error('不支持签名这种内容')
  return functions[hashing](bytes)
}
