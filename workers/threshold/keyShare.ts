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
import { type EddsaShare, eddsaPublicKey } from './eddsa'
import { type TaprootShare, taprootInternalKey, taprootPart } from './taproot'

/**
 * What one party, device or service, holds of a wallet's keys. Alone it can sign nothing.
 *
 * The recovery code is the third party, so that any two are enough:
 * - device and service sign together; no private key is ever put together for that;
 * - code and service give the device's share to a new device (`makeRecoveryBox`);
 * - code and device give the private keys themselves, also without the service (`joinKeyParts`).
 */
export type KeyShare = { ecdsa: Uint8Array; eddsa: EddsaShare; taproot: TaprootShare }

/** Both parties find the same addresses. */
export function addressesOf(share: KeyShare) {
  const ecdsa = ecdsaPublicKey(share.ecdsa)
  const eddsa = eddsaPublicKey(share.eddsa)
  return {
    EVM: evmAddressOf(ecdsa),
    TRX: tronAddressOf(ecdsa),
    SOL: solanaAddressOf(eddsa),
    BTC: bitcoinAddressOf(ecdsa, 'p2wpkh'),
    BTC_TR: bitcoinAddressOf(taprootInternalKey(share.taproot), 'p2tr'),
    SUI: suiAddressOf(eddsa),
  }
}

/** One party's part of the private keys, as hex numbers. */
export type KeyParts = { ecdsa: string; taproot: string }

const { Fn } = secp256k1.Point
const hex = (scalar: bigint) => bytesToHex(Fn.toBytes(scalar))
const scalar = (text: string) => Fn.fromBytes(hexToBytes(text))

export const keyPartsOf = (share: KeyShare): KeyParts => ({
  ecdsa: hex(ecdsaPart(share.ecdsa)),
  taproot: hex(taprootPart(share.taproot)),
})

/** The private keys themselves: only for an export that the user asked for. */
export const joinKeyParts = (one: KeyParts, other: KeyParts): KeyParts => ({
  ecdsa: hex(Fn.add(scalar(one.ecdsa), scalar(other.ecdsa))),
  taproot: hex(Fn.add(scalar(one.taproot), scalar(other.taproot))),
})
