/*
 * Implements the `Signer` interface with keys held in memory. Each method finds the key by family
 * and address through `keyOf`, then signs with the curve of that family. Without an address, the
 * first key of the family is used, so the order of `keys` decides which one signs.
 */
import { ed25519 } from '@noble/curves/ed25519.js'
import { schnorr, secp256k1 } from '@noble/curves/secp256k1.js'
import { hexToBytes } from '@noble/hashes/utils.js'
import { taprootTweakPrivKey } from '@scure/btc-signer/utils.js'
import { digestOf } from '../digestOf'
import type { Signer } from '../signer'
import type { AddressKey } from './derive'

/** Signs with the private keys on this device. The first address of each family is the main one. */
export function keySigner(keys: AddressKey[]): Signer {
  const addresses: Record<string, string> = {}
  // `??=` keeps the first address: for keys from a phrase, that is `p2wpkh` for BTC and `sol_0_0`
  // for SOL.
  for (const { family, address } of keys) addresses[family] ??= address

  const keyOf = (family: string, address = addresses[family]) => {
    const key = keys.find((key) => key.family === family && key.address === address)
    if (!key) throw new Error('本设备没有该地址的私钥')
    return hexToBytes(key.privateKey)
  }
  return {
    addresses,
    async publicKey(family, address) {
      const key = keyOf(family, address)
      if (family === 'SOL' || family === 'SUI') return ed25519.getPublicKey(key)
      // A taproot address contains the tweaked key. Both this method and `schnorr` must apply the
      // tweak, or signatures wouldn't match the address.
      if (family === 'BTC_TR') return schnorr.getPublicKey(taprootTweakPrivKey(key))
      return secp256k1.getPublicKey(key)
    },
    async ecdsa(family, bytes, hashing, address) {
      // `digestOf` has already hashed the data, so the library must not hash again. The first byte
      // of the result is the recovery bit, followed by `r` and `s`.
      const [recovery, ...rest] = secp256k1.sign(digestOf(bytes, hashing), keyOf(family, address), {
        prehash: false,
        format: 'recovered',
      })
      const { r, s } = secp256k1.Signature.fromBytes(Uint8Array.from(rest))
      return { r, s, recovery: recovery === 1 ? 1 : 0 }
    },
    async schnorr(digest, address) {
      return schnorr.sign(digest, taprootTweakPrivKey(keyOf('BTC_TR', address)))
    },
    async eddsa(family, message, address) {
      return ed25519.sign(message, keyOf(family, address))
    },
  }
}
