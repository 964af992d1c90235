import { secp256k1 } from '@noble/curves/secp256k1.js'
import { blake2b } from '@noble/hashes/blake2.js'
import { sha256 } from '@noble/hashes/sha2.js'
import { keccak_256 } from '@noble/hashes/sha3.js'
import { bytesToHex, concatBytes, utf8ToBytes } from '@noble/hashes/utils.js'
import { base58, createBase58check } from '@scure/base'
import { p2pkh, p2sh, p2tr, p2wpkh } from '@scure/btc-signer'

export type BitcoinType = 'p2pkh' | 'p2sh' | 'p2wpkh' | 'p2tr'

const accountHash = (publicKey: Uint8Array) =>
  keccak_256(secp256k1.Point.fromBytes(publicKey).toBytes(false).slice(1)).slice(-20)

/** Address of a secp256k1 key, with its checksum in the letter case. */
export function evmAddressOf(publicKey: Uint8Array): string {
  const digits = bytesToHex(accountHash(publicKey))
  const checksum = bytesToHex(keccak_256(utf8ToBytes(digits)))
  return `0x${[...digits].map((digit, i) => (checksum.charAt(i) >= '8' ? digit.toUpperCase() : digit)).join('')}`
}

/** Address of a secp256k1 key. */
export const tronAddressOf = (publicKey: Uint8Array): string =>
  createBase58check(sha256).encode(concatBytes(Uint8Array.of(0x41), accountHash(publicKey)))

/** Address of an Ed25519 key. */
export const solanaAddressOf = (publicKey: Uint8Array): string => base58.encode(publicKey)

/** Address of an Ed25519 key. */
export const suiAddressOf = (publicKey: Uint8Array): string =>
  `0x${bytesToHex(blake2b(concatBytes(Uint8Array.of(0), publicKey), { dkLen: 32 }))}`

/** Address of a compressed secp256k1 key; p2tr takes the 32-byte internal key instead. */
export function bitcoinAddressOf(publicKey: Uint8Array, type: BitcoinType): string {
  const payment = {
    p2pkh: () => p2pkh(publicKey),
    p2sh: () => p2sh(p2wpkh(publicKey)),
    p2wpkh: () => p2wpkh(publicKey),
    p2tr: () => p2tr(publicKey.slice(-32)),
  }[type]()
  if (!payment.address) throw new Error('bitcoin address')
  return payment.address
}
