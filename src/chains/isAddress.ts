import { sha256 } from '@noble/hashes/sha2.js'
import { keccak_256 } from '@noble/hashes/sha3.js'
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js'
import { base58, base58xrp, bech32, bech32m } from '@scure/base'
import type { ChainFamily } from './chainTable'

type Rule = (address: string) => boolean

/** The letter case is a checksum. Addresses in a single case have none. */
function isEvm(address: string): boolean {
  const digits = /^0x([0-9a-f]{40})$/i.exec(address)?.[1]
  if (!digits) return false
  const lowerCase = digits.toLowerCase()
  if (digits === lowerCase || digits === digits.toUpperCase()) return true
  const checksum = bytesToHex(keccak_256(utf8ToBytes(lowerCase)))
  return [...lowerCase].every(
    (digit, i) => digits[i] === (checksum.charAt(i) >= '8' ? digit.toUpperCase() : digit),
  )
}

/** Checks for a version byte, a hash of 20 bytes and a checksum. */
function hasHash(address: string, versions: number[], coder = base58): boolean {
  const bytes = coder.decode(address)
  const payload = bytes.slice(0, -4)
  const checksum = sha256(sha256(payload)).slice(0, 4)
  return (
    payload.length === 21 &&
    versions.includes(payload[0] ?? -1) &&
    bytesToHex(checksum) === bytesToHex(bytes.slice(-4))
  )
}

/** Checks a SegWit or Taproot address. */
function isSegwit(address: string, prefix: string): boolean {
  if (!address.startsWith(`${prefix}1`)) return false
  const version = 'qpzry9x8gf2tvdw0s3jn54khce6mua7l'.indexOf(address.charAt(prefix.length + 1))
  const coder = version === 0 ? bech32 : bech32m
  const { words } = coder.decode(address as `${string}1${string}`)
  const { length } = coder.fromWords(words.slice(1))
  return version === 0 ? length === 20 || length === 32 : version <= 16 && length >= 2
}

function isCosmos(address: string, prefix = ''): boolean {
  if (address !== address.toLowerCase() || !address.startsWith(prefix)) return false
  const { words } = bech32.decode(address as `${string}1${string}`)
  return [20, 32].includes(bech32.fromWords(words).length)
}

const RULES: Partial<Record<ChainFamily, Rule>> = {
  EVM: isEvm,
  TRX: (address) => hasHash(address, [0x41]),
  SOL: (address) => base58.decode(address).length === 32,
  SUI: (address) => /^0x[0-9a-f]{64}$/i.test(address),
  BTC: (address) => isSegwit(address, 'bc') || hasHash(address, [0, 5]),
  LTC: (address) => isSegwit(address, 'ltc') || hasHash(address, [0x30, 0x32, 5]),
  DOGE: (address) => hasHash(address, [0x1e, 0x16]),
  XRP: (address) => hasHash(address, [0], base58xrp),
  COSMOS: (address) => isCosmos(address),
  INJ: (address) => isCosmos(address, 'inj1'),
  TON: (address) => /^([EU]Q[\w-]{46}|-?\d:[0-9a-f]{64})$/i.test(address),
  APTOS: (address) => /^0x[0-9a-f]{1,64}$/i.test(address),
  NEAR: (address) => /^[a-z0-9_-]{2,64}(\.[a-z0-9_-]+)*$/.test(address),
}

/**
 * Checks the format and the checksum, so that mistyped addresses are rejected. Families without a rule accept
 * any text.
 */
export function isAddress(family: ChainFamily, text: string): boolean {
  const address = text.trim()
  const rule = RULES[family]
  if (!address || !rule) return address !== ''
  try {
    return rule(address)
  } catch {
    return false // the decoders throw on invalid characters
  }
}

/** Returns the family of an address, if the wallet can pay there. */
export const recipientFamily = (text: string): ChainFamily | undefined =>
  (['EVM', 'BTC', 'SOL', 'TRX', 'SUI'] as const).find((family) => isAddress(family, text))

export const isRecipient = (text: string): boolean => recipientFamily(text) !== undefined

/** Finds the address in a text, such as a friend's message. Undefined if there are several. */
export function recipientIn(text: string): string | undefined {
  const recipients = new Set(text.split(/[\s,;:.!,。;:!]+/).filter(isRecipient))
  return recipients.size === 1 ? [...recipients][0] : undefined
}
