import { sha256 } from '@noble/hashes/sha2.js'
import { createBase58check } from '@scure/base'
import { type Hex, hexToBytes, toHex } from 'viem'

const base58check = createBase58check(sha256)

/** Encodes an address of 21 bytes, or one of 20 bytes from a contract. */
export function tronAddress(bytes: Uint8Array | Hex): string {
  const body = typeof bytes === 'string' ? hexToBytes(bytes) : bytes
  return base58check.encode(body.length === 20 ? Uint8Array.of(0x41, ...body) : body)
}

/** Decodes a base58 or hex address to 21 bytes. Throws on anything else. */
export function addressBytes(text: string): Uint8Array {
  const bytes = /^41[0-9a-f]{40}$/i.test(text) ? hexToBytes(`0x${text}`) : base58check.decode(text)
  if (bytes.length !== 21 || bytes[0] !== 0x41) throw new Error(`Not a Tron address: ${text}`)
  return bytes
}

/** Returns the address in the 20-byte form of contracts. */
export const contractForm = (address: string): Hex => toHex(addressBytes(address).slice(1))
