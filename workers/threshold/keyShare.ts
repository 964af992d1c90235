import { ed25519 } from '@noble/curves/ed25519.js'
import { secp256k1 } from '@noble/curves/secp256k1.js'
import { bytesToHex, hexToBytes } from '@noble/curves/utils.js'
import {
  bitcoinAddressOf,
  evmAddressOf,
  solanaAddressOf,
  suiAddressOf,
  tronAddressOf,
} from '../chains/addresses'
import { ecdsaPart, ecdsaPublicKey } from './ecdsa'
import { type EddsaShare, eddsaPart, eddsaPublicKey } from './eddsa'
import { type TaprootShare, taprootInternalKey, taprootPart } from './taproot'

/**
 * One party's share of a wallet's keys. A single share can't sign. The parties are the device, the service and the
 * recovery code, and any two of them are sufficient:
 * - device and service sign together, without ever calculating a private key
 * - recovery code and service restore the share of a lost device (`makeRecoveryBox`)
 * - recovery code and device export the private keys, even without the service (`joinKeyParts`)
 *
 * Other wallets can't import the Solana and Sui keys, so coins on these chains can't be moved without the service.
 * Both chains have separate keys, so that a signature for one is never valid on the other.
 */
export type KeyShare = {
  ecdsa: Uint8Array
  solana: EddsaShare
  sui: EddsaShare
  taproot: TaprootShare
}

export type Addresses = Record<'EVM' | 'TRX' | 'SOL' | 'BTC' | 'BTC_TR' | 'SUI', string>

/** Returns the wallet's addresses. Both parties get the same result. */
export function addressesOf(share: KeyShare): Addresses {
  const ecdsa = ecdsaPublicKey(share.ecdsa)
  return {
    EVM: evmAddressOf(ecdsa),
    TRX: tronAddressOf(ecdsa),
    SOL: solanaAddressOf(eddsaPublicKey(share.solana)),
    BTC: bitcoinAddressOf(ecdsa, 'p2wpkh'),
    BTC_TR: bitcoinAddressOf(taprootInternalKey(share.taproot), 'p2tr'),
    SUI: suiAddressOf(eddsaPublicKey(share.sui)),
  }
}

const fields = {
  ecdsa: secp256k1.Point.Fn,
  taproot: secp256k1.Point.Fn,
  solana: ed25519.Point.Fn,
  sui: ed25519.Point.Fn,
}
type KeyName = keyof typeof fields

/** One party's parts of the private keys, in hexadecimal. */
export type KeyParts = Record<KeyName, string>

const forEachKey = (part: (name: KeyName) => bigint) =>
  Object.fromEntries(
    (Object.keys(fields) as KeyName[]).map((name) => [
      name,
      bytesToHex(fields[name].toBytes(part(name))),
    ]),
  ) as KeyParts

export function keyPartsOf(share: KeyShare): KeyParts {
  const parts = {
    ecdsa: ecdsaPart(share.ecdsa),
    taproot: taprootPart(share.taproot),
    solana: eddsaPart(share.solana),
    sui: eddsaPart(share.sui),
  }
  return forEachKey((name) => parts[name])
}

/** Calculates the private keys. Use it only if the user has requested an export. */
export const joinKeyParts = (first: KeyParts, second: KeyParts): KeyParts =>
  forEachKey((name) => {
    const [a, b] = [first, second].map((parts) => fields[name].fromBytes(hexToBytes(parts[name])))
    return fields[name].add(a as bigint, b as bigint)
  })
