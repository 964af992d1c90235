/** Bitcoin Taproot keys that the device and the service sign with together (MuSig2). */
import { schnorr, secp256k1 } from '@noble/curves/secp256k1.js'
import { bytesToNumberBE, equalBytes } from '@noble/curves/utils.js'
import { concatBytes } from '@noble/hashes/utils.js'
import {
  IndividualPubkey,
  keyAggExport,
  keyAggregate,
  nonceAggregate,
  nonceGen,
  Session,
  sortKeys,
} from '@scure/btc-signer/musig2.js'
import { tagSchnorr } from '@scure/btc-signer/utils.js'

/**
 * Holds what one party needs: its own secret key and the other party's compressed public key. Each
 * side has its own pair, and both get the same joint key from it.
 */
export type TaprootShare = { secret: Uint8Array; partner: Uint8Array }

export const newTaprootSecret = () => secp256k1.utils.randomSecretKey()
export const taprootPublicKey = (secret: Uint8Array) => IndividualPubkey(secret)

/**
 * The joint key depends on the order of the keys, so both parties sort them to arrive at the same
 * address.
 */
const keysOf = ({ secret, partner }: TaprootShare) => sortKeys([IndividualPubkey(secret), partner])

/** The 32-byte internal key of the address. */
export const taprootInternalKey = (share: TaprootShare) => keyAggExport(keyAggregate(keysOf(share)))

/** The 32-byte output key, which verifies signatures. */
export const taprootOutputKey = (share: TaprootShare) =>
  keyAggExport(keyAggregate(keysOf(share), [tweakOf(share)], [true]))

/**
 * Tweaks with the internal key alone, so the output key commits to no script path.
 */
const tweakOf = (share: TaprootShare) => tagSchnorr('TapTweak', taprootInternalKey(share))

/**
 * Creates a fresh nonce per call. Use the result for one signature only, because two signatures
 * with the same secret nonce reveal the secret key.
 */
function signer(share: TaprootShare, digest: Uint8Array) {
  const own = IndividualPubkey(share.secret)
  const nonces = nonceGen(own, share.secret, taprootInternalKey(share), digest)
  return {
    nonce: nonces.public,
    sign(partnerNonce: Uint8Array) {
      const session = new Session(
        nonceAggregate([nonces.public, partnerNonce]),
        keysOf(share),
        digest,
        [tweakOf(share)],
        [true],
      )
      return { session, part: session.sign(nonces.secret, share.secret) }
    },
  }
}

type Answer = { nonce: Uint8Array; part: Uint8Array }

export function signOnDevice(share: TaprootShare, digest: Uint8Array) {
  const { nonce, sign } = signer(share, digest)
  return {
    nonce,
    signature(answer: Answer): Uint8Array {
      const { session, part } = sign(answer.nonce)
      // Passes the two parts in the order of the sorted keys. The sum is then verified, so a wrong
      // part from the service ends in an error instead of an invalid signature.
      const ownIsFirst = equalBytes(keysOf(share)[0] as Uint8Array, IndividualPubkey(share.secret))
      const signature = session.partialSigAgg(
        ownIsFirst ? [part, answer.part] : [answer.part, part],
      )
      if (!schnorr.verify(signature, digest, taprootOutputKey(share))) {
        throw new Error('签名未完成,请重试')
      }
      return signature
    },
  }
}

/**
 * Needs the device's nonce first. That way it can return its own nonce and its part together and
 * keep nothing between requests.
 */
export function signAtService(
  share: TaprootShare,
  digest: Uint8Array,
  deviceNonce: Uint8Array,
): Answer {
  const { nonce, sign } = signer(share, digest)
  return { nonce, part: sign(deviceNonce).part }
}

/** Returns one party's part of the private key. The parts are added only for an export. */
export function taprootPart(share: TaprootShare): bigint {
  const keys = keysOf(share)
  const own = IndividualPubkey(share.secret)
  const secret = bytesToNumberBE(share.secret)
  // Key aggregation multiplies each key except the second with a hash.
  if (equalBytes(own, keys[1] as Uint8Array)) return secret
  // Weighted like this, the two parts add up, modulo the curve order, to the private key of the
  // joint key before the tweak, apart from its sign.
  const list = tagSchnorr('KeyAgg list', concatBytes(...keys))
  const weight = bytesToNumberBE(tagSchnorr('KeyAgg coefficient', list, own))
  const { Fn } = secp256k1.Point
  return Fn.mul(secret, Fn.create(weight))
}
