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
 * What one party, device or service, holds of a wallet's keys. Alone it can sign nothing.
 *
 * The recovery code is the third party. Any two are enough, but for the last line:
 * - device and service sign together; no private key is ever put together for that;
 * - code and service give the device's share to a new device (`makeRecoveryBox`);
 * - code and device give the private keys themselves, also without the service (`joinKeyParts`). No other
 *   wallet takes those of Solana and Sui, so without the service what lies there is stuck.
 *
 * Solana and Sui have a key each: what is signed for one can never pass for the other.
 */
export type KeyShare = {
  ecdsa: Uint8Array
  solana: EddsaShare
  sui: EddsaShare
  taproot: TaprootShare
}

export type Addresses = Record<'EVM' | 'TRX' | 'SOL' | 'BTC' | 'BTC_TR' | 'SUI', string>

/** Both parties find the same addresses. */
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

/** One party's part of the private keys, as numbers in hexadecimal. */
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

/** The private keys themselves: only for an export that the user asked for. */
export const joinKeyParts = (one: KeyParts, other: KeyParts): KeyParts =>
  forEachKey((name) => {
    const [a, b] = [one, other].map((parts) => fields[name].fromBytes(hexToBytes(parts[name])))
    return fields[name].add(a as bigint, b as bigint)
  })
