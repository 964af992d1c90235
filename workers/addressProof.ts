import { ed25519 } from '@noble/curves/ed25519.js'
import { secp256k1 } from '@noble/curves/secp256k1.js'
import { bytesToHex, hexToBytes, utf8ToBytes } from '@noble/hashes/utils.js'
import {
  type BitcoinType,
  bitcoinAddressOf,
  evmAddressOf,
  solanaAddressOf,
  suiAddressOf,
  tronAddressOf,
} from './chains/addresses'

type Address = { family: string; address: string; subtype?: string }

/** Shows that whoever asked for the challenge holds the key of an address. Both texts are hex. */
type AddressProof = { address: string; publicKey: string; signature: string }

const isEd25519 = (family: string) => family === 'SOL' || family === 'SUI'

/** Begins with a zero byte: no transaction of any chain does. */
const statement = (challenge: string, address: string) =>
  utf8ToBytes(`\0Zelvian address ownership\n${challenge}\n${address}`)

/** The key is the plain private key, for taproot too. */
export function proveAddress(of: Address, privateKey: string, challenge: string): AddressProof {
  const curve = isEd25519(of.family) ? ed25519 : secp256k1
  const key = hexToBytes(privateKey)
  return {
    address: of.address,
    publicKey: bytesToHex(curve.getPublicKey(key)),
    signature: bytesToHex(curve.sign(statement(challenge, of.address), key)),
  }
}

export function provesAddress(of: Address, proof: AddressProof, challenge: string): boolean {
  try {
    const publicKey = hexToBytes(proof.publicKey)
    const curve = isEd25519(of.family) ? ed25519 : secp256k1
    return (
      families.get(of.family)?.(publicKey, of.subtype) === of.address &&
      curve.verify(hexToBytes(proof.signature), statement(challenge, of.address), publicKey)
    )
  } catch {
    return false // malformed keys and signatures prove nothing
  }
}

const families = new Map<string, (publicKey: Uint8Array, subtype?: string) => string>([
  ['EVM', evmAddressOf],
  ['TRX', tronAddressOf],
  ['SOL', solanaAddressOf],
  ['SUI', suiAddressOf],
  ['BTC', (publicKey, type = 'p2wpkh') => bitcoinAddressOf(publicKey, type as BitcoinType)],
  ['BTC_TR', (publicKey) => bitcoinAddressOf(publicKey, 'p2tr')],
])
