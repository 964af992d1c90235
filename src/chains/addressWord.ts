import { bytesToHex } from '@noble/hashes/utils.js'
import { base58 } from '@scure/base'

const TRON_LENGTH = 25

/** An address of any chain as contracts write it: one word. */
export function addressWord(address: string): bigint {
  if (address.startsWith('0x')) return BigInt(address)
  const bytes = base58.decode(address)
  // Tron puts one byte in front, and four to check the others.
  return BigInt(`0x${bytesToHex(bytes.length === TRON_LENGTH ? bytes.slice(1, -4) : bytes)}`)
}
