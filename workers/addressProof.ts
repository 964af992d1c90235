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

/** Proves who holds the key of an address, by signing the service's challenge. Both keys are hex. */
type AddressProof = { address: string; publicKey: string; signature: string }

const isEd25519 = (family: string) => family === 'SOL' || family === 'SUI'

/** The zero byte in front makes sure that the signature is never valid for a transaction. */
const statement = (challenge: string, address: string) =>
  utf8ToBytes(`\0Zelvian address ownership\n${challenge}\n${address}`)

/** Taproot addresses take the untweaked private key, too. */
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
