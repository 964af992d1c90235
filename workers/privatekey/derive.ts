/*
 * Turns a recovery phrase or a typed private key into addresses with their keys, and a key back
 * into the text that other wallets import. Both inputs end in the same small builders, which
 * compute the public key, the address and the hexadecimal private key. Phrases go through BIP-32
 * for secp256k1 chains and through a separate hardened derivation for Ed25519 chains. The order of
 * the returned lists matters, because `keySigner` takes the first address of each family as the
 * main one.
 */
import { ed25519 } from '@noble/curves/ed25519.js'
import { secp256k1 } from '@noble/curves/secp256k1.js'
import { hmac } from '@noble/hashes/hmac.js'
import { sha512 } from '@noble/hashes/sha2.js'
import { bytesToHex, concatBytes, hexToBytes, utf8ToBytes } from '@noble/hashes/utils.js'
import { base58, bech32 } from '@scure/base'
import { HDKey } from '@scure/bip32'
import { mnemonicToSeedSync, validateMnemonic } from '@scure/bip39'
import { wordlist } from '@scure/bip39/wordlists/english.js'
import { WIF } from '@scure/btc-signer'
import {
  type BitcoinType,
  bitcoinAddressOf,
  evmAddressOf,
  solanaAddressOf,
  suiAddressOf,
  tronAddressOf,
} from '../chains/addresses'

/** An address with its private key. */
export type AddressKey = {
  family: 'EVM' | 'TRX' | 'SOL' | 'BTC' | 'BTC_TR' | 'SUI'
  subtype?: BitcoinType | 'sol_0_0' | 'sol_0'
  address: string
  /** 32 bytes in hexadecimal. For Ed25519 keys, the seed. */
  privateKey: string
}

const secpKey = (key: Uint8Array, family: 'EVM' | 'TRX'): AddressKey => ({
  family,
  address: (family === 'EVM' ? evmAddressOf : tronAddressOf)(secp256k1.getPublicKey(key)),
  privateKey: bytesToHex(key),
})

/**
 * Taproot addresses get their own family, because `keySigner` signs for them with Schnorr and a
 * tweaked key instead of ECDSA. The stored key is the untweaked one.
 */
const bitcoinKey = (key: Uint8Array, subtype: BitcoinType): AddressKey => ({
  family: subtype === 'p2tr' ? 'BTC_TR' : 'BTC',
  subtype,
  address: bitcoinAddressOf(secp256k1.getPublicKey(key), subtype),
  privateKey: bytesToHex(key),
})

const solanaKey = (seed: Uint8Array, subtype: 'sol_0_0' | 'sol_0'): AddressKey => ({
  family: 'SOL',
  subtype,
  address: solanaAddressOf(ed25519.getPublicKey(seed)),
  privateKey: bytesToHex(seed),
})

/** Normalises a phrase to lower case and single spaces. */
export const tidyPhrase = (typed: string) => typed.trim().toLowerCase().split(/\s+/).join(' ')

/** Key derivation: returns the addresses that other wallets show first for a recovery phrase. */
export function keysOfPhrase(phrase: string): AddressKey[] {
  const words = tidyPhrase(phrase)
  // The checksum is tested on the tidied words, so extra spaces or capitals don't cause a
  // rejection. The seed must come from the same tidied text, or it would belong to other
  // addresses.
  if (!validateMnemonic(words, wordlist)) throw new Error('INVALID_MNEMONIC')
  const seed = mnemonicToSeedSync(words)
  const root = HDKey.fromMasterSeed(seed)
  const secp = (path: string) => {
    const { privateKey } = root.derive(path)
    if (!privateKey) throw new Error('INVALID_MNEMONIC')
    return privateKey
  }
  const sui = ed25519Child(seed, [44, 784, 0, 0, 0])
  return [
    secpKey(secp("m/44'/60'/0'/0/0"), 'EVM'),
    secpKey(secp("m/44'/195'/0'/0/0"), 'TRX'),
    solanaKey(ed25519Child(seed, [44, 501, 0, 0]), 'sol_0_0'),
    solanaKey(ed25519Child(seed, [44, 501, 0]), 'sol_0'),
    bitcoinKey(secp("m/84'/0'/0'/0/0"), 'p2wpkh'),
    bitcoinKey(secp("m/86'/0'/0'/0/0"), 'p2tr'),
    bitcoinKey(secp("m/49'/0'/0'/0/0"), 'p2sh'),
    bitcoinKey(secp("m/44'/0'/0'/0/0"), 'p2pkh'),
    {
      family: 'SUI',
      address: suiAddressOf(ed25519.getPublicKey(sui)),
      privateKey: bytesToHex(sui),
    },
  ]
}

/** SLIP-10 allows only hardened children for Ed25519. */
function ed25519Child(seed: Uint8Array, path: number[]): Uint8Array {
  // Each node has 64 bytes: the first 32 are the private key, the last 32 the chain code that keys
  // the next HMAC.
  let node = hmac(sha512, utf8ToBytes('ed25519 seed'), seed)
  for (const index of path) {
    // The HMAC input is one zero byte, the 32-byte parent key and the 4-byte index: 1 + 32 + 4 =
    // 37.
    const data = new Uint8Array(37)
    data.set(node.slice(0, 32), 1)
    // Adding 0x80000000 marks the index as hardened, so 44 becomes 0x8000002c. `setUint32` writes
    // big-endian by default, as the derivation requires.
    new DataView(data.buffer).setUint32(33, index + 0x80000000)
    node = hmac(sha512, node.slice(32), data)
  }
  return node.slice(0, 32)
}

/** Returns the addresses of a typed private key. */
export function keysOfPrivateKey(typed: string, chain: string): AddressKey[] {
  const text = typed.trim()
  try {
    if (chain === 'SOL') return [solanaKey(solanaSeed(text), 'sol_0_0')]
    // Taking the last 64 characters drops an optional `0x`. Any other text must be valid WIF, so a
    // short input such as `0x12` fails there.
    const key = /^(0x)?[0-9a-f]{64}$/i.test(text) ? hexToBytes(text.slice(-64)) : WIF().decode(text)
    return [
      secpKey(key, 'EVM'),
      secpKey(key, 'TRX'),
      ...(['p2wpkh', 'p2tr', 'p2sh', 'p2pkh'] as const).map((type) => bitcoinKey(key, type)),
    ]
  } catch {
    // Replaces parser, checksum, length and curve errors alike, so that callers need to recognise
    // a single code.
    throw new Error('INVALID_PRIVATE_KEY')
  }
}

/** Wallets export Solana keys with the public key appended, as Base58 or as a list of bytes. */
function solanaSeed(text: string): Uint8Array {
  const bytes = text.startsWith('[')
    ? Uint8Array.from(JSON.parse(text) as number[])
    : base58.decode(text)
  const seed = bytes.slice(0, 32)
  // With 64 bytes, the second half must equal the public key of the first. This catches a damaged
  // key that would otherwise open a different address. A bare seed of 32 bytes has nothing to
  // compare, and a list such as `[1,2,3]` fails by its length.
  const isWhole =
    bytes.length === 64 && bytesToHex(ed25519.getPublicKey(seed)) === bytesToHex(bytes.slice(32))
  if (bytes.length !== 32 && !isWhole) throw new Error('INVALID_PRIVATE_KEY')
  return seed
}

/**
 * Encodes 33 bytes, a zero byte and the seed, after regrouping them from 8-bit to 5-bit units.
 */
const suiPrivateKey = (seed: Uint8Array) =>
  bech32.encode('suiprivkey', bech32.toWords(concatBytes(Uint8Array.of(0), seed)))

/** Converts a key to the format that other wallets import. */
export function exportedKey({ family, address, privateKey }: AddressKey) {
  const key = hexToBytes(privateKey)
  switch (family) {
    case 'EVM':
      return { family, address, privateKey: `0x${privateKey}`, format: 'hex0x' }
    case 'TRX':
      return { family, address, privateKey, format: 'hex' }
    case 'SOL': {
      const whole = concatBytes(key, ed25519.getPublicKey(key))
      return { family, address, privateKey: base58.encode(whole), format: 'base58' }
    }
    case 'BTC':
    case 'BTC_TR':
      // Both Bitcoin families export as `BTC`. The WIF text doesn't record the address type, so
      // importing it returns all four types again.
      return { family: 'BTC', address, privateKey: WIF().encode(key), format: 'wif' }
    case 'SUI':
      return { family, address, privateKey: suiPrivateKey(key), format: 'bech32' }
  }
}
