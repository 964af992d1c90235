import { bytesToHex } from '@noble/hashes/utils.js'
import { base58 } from '@scure/base'

const TRON_LENGTH = 25

/** Converts an address of any chain to a 32-byte word, as contracts store it. */
export function addressWord(address: string): bigint {
  if (address.startsWith('0x')) return BigInt(address)
  const bytes = base58.decode(address)
  // Tron addresses have a prefix of one byte and a checksum of four.
  return BigInt(`0x${bytesToHex(bytes.length === TRON_LENGTH ? bytes.slice(1, -4) : bytes)}`)
}
