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
  // A 32-byte Tron message could be the hash of a Bitcoin transaction. Some wallets use one key for both.
  if (hashing === 'sha256' && bytes.length === 32) throw new Error('不支持签名这种内容')
  return functions[hashing](bytes)
}
