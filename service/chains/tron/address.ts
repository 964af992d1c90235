import { sha256 } from '@noble/hashes/sha2.js'
import { createBase58check } from '@scure/base'
import { type Hex, hexToBytes, toHex } from 'viem'

const base58check = createBase58check(sha256)

/** The text form of 21 bytes, or of the 20 bytes that contracts know. */
export function tronAddress(bytes: Uint8Array | Hex): string {
  const body = typeof bytes === 'string' ? hexToBytes(bytes) : bytes
  return base58check.encode(body.length === 20 ? Uint8Array.of(0x41, ...body) : body)
}

/** The 21 bytes of an address in either of its forms; fails on anything else. */
export function addressBytes(text: string): Uint8Array {
  const bytes = /^41[0-9a-f]{40}$/i.test(text) ? hexToBytes(`0x${text}`) : base58check.decode(text)
  if (bytes.length !== 21 || bytes[0] !== 0x41) throw new Error(`No Tron address: ${text}`)
  return bytes
}

/** As contracts write it. */
export const contractForm = (address: string): Hex => toHex(addressBytes(address).slice(1))
