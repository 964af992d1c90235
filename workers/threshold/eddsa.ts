/** Ed25519 keys that are split between the device and the service. Contains both sides of each round. */
import type { DKG_Round1, DKG_Round2, Key, NonceCommitments } from '@noble/curves/abstract/frost.js'
import { ed25519, ed25519_FROST as frost } from '@noble/curves/ed25519.js'

export type EddsaShare = Key

const DEVICE = frost.Identifier.fromNumber(1)
const SERVICE = frost.Identifier.fromNumber(2)
/**
 * Threshold and party count are equal, so neither party can sign alone.
 */
const BOTH = { min: 2, max: 2 }

type Commitment = { commitment: DKG_Round1 }
type CommitmentAndPart = Commitment & { part: DKG_Round2 }

export function createOnDevice() {
  const own = frost.DKG.round1(DEVICE, BOTH)
  return {
    first: (): Commitment => ({ commitment: own.public }),
    second({ commitment, part }: CommitmentAndPart) {
      // The service's answer brings its commitment and part together, so rounds 2 and 3 run in one
      // step. Both need the round 1 secret, which is wiped afterwards, so call `second` once.
      const parts = frost.DKG.round2(own.secret, [commitment])
      const share = frost.DKG.round3(own.secret, [commitment], [part])
      frost.DKG.clean(own.secret)
      return { part: parts[SERVICE] as DKG_Round2, share }
    },
  }
}

export function createAtService(request: Commitment) {
  const own = frost.DKG.round1(SERVICE, BOTH)
  // The request already holds the device's commitment, so the device's part can go out with the
  // first answer.
  const parts = frost.DKG.round2(own.secret, [request.commitment])
  return {
    first: (): CommitmentAndPart => ({
      commitment: own.public,
      part: parts[DEVICE] as DKG_Round2,
    }),
    second({ part }: { part: DKG_Round2 }): EddsaShare {
      const share = frost.DKG.round3(own.secret, [request.commitment], [part])
      frost.DKG.clean(own.secret)
      return share
    },
  }
}

/**
 * The first commitment belongs to the constant term of the shared polynomial, so it is the joint
 * public key.
 */
export const eddsaPublicKey = (share: EddsaShare) =>
  Uint8Array.from(share.public.commitments[0] ?? [])

/** Returns one party's part of the private key. The parts are added only for an export. */
export function eddsaPart({ secret }: EddsaShare): bigint {
  const { Fn } = ed25519.Point
  const [own, other] = secret.identifier === DEVICE ? [1n, 2n] : [2n, 1n]
  // Lagrange coefficient at zero: 2 / (2 - 1) = 2 for the device, 1 / (1 - 2) = -1 for the
  // service. With f(x) = k + ax, 2f(1) - f(2) = k, so both results add up to the private key.
  const atZero = Fn.div(other, Fn.sub(other, own))
  return Fn.mul(Fn.fromBytes(secret.signingShare), atZero)
}

type Answer = { nonces: NonceCommitments; part: Uint8Array }

export function signOnDevice(share: EddsaShare, message: Uint8Array) {
  // Each signature needs fresh nonces. Reusing them for another message would reveal the share.
  const own = frost.commit(share.secret)
  return {
    nonces: own.commitments,
    signature({ nonces, part }: Answer): Uint8Array {
      const all = [own.commitments, nonces]
      const ownPart = frost.signShare(share.secret, share.public, own.nonces, all, message)
      return frost.aggregate(share.public, all, message, { [DEVICE]: ownPart, [SERVICE]: part })
    },
  }
}

export function signAtService(
  share: EddsaShare,
  message: Uint8Array,
  deviceNonces: NonceCommitments,
): Answer {
  const own = frost.commit(share.secret)
  const all = [deviceNonces, own.commitments]
  return {
    nonces: own.commitments,
    part: frost.signShare(share.secret, share.public, own.nonces, all, message),
  }
}
