/**
 * ECDSA keys that are split between the device and the service. Contains both sides of each round, next to
 * each other. The result of one side is the input of the other. The message fields are named after the
 * protocol's rounds, several of which share a request.
 */
import { secp256k1 } from '@noble/curves/secp256k1.js'
import { bytesToNumberBE } from '@noble/curves/utils.js'
import type * as dkls from '@silencelaboratories/dkls-wasm-ll-web'
import { decode } from 'cbor-x/index-no-eval'
import type { EcdsaSignature } from '../signer'
import { detectCheat } from './cheating'
import { compactBytes } from './compactBytes'

/** The library's build for the page or for the service. */
export type EcdsaLibrary = Pick<
  typeof dkls,
  'KeygenSession' | 'Keyshare' | 'Message' | 'SignSession'
>

const DEVICE = 0
const SERVICE = 1
/** Signs with the key itself instead of a derived one. */
const ROOT = 'm'

type Payloads = Uint8Array[]

/** Only payloads are sent, because there are just two parties. */
function wire({ Message }: EcdsaLibrary, partner: number) {
  return {
    read: (payloads: Payloads) => payloads.map((payload) => new Message(payload, partner)),
    write: (messages: dkls.Message[]): Payloads =>
      messages.map((message) => {
        const { payload } = message
        message.free()
        return compactBytes(payload)
      }),
  }
}

/** The library keeps its own copy until it is freed. */
function taken(keyshare: dkls.Keyshare): Uint8Array {
  const share = compactBytes(keyshare.toBytes())
  keyshare.free()
  return share
}

export function createOnDevice(library: EcdsaLibrary) {
  const session = new library.KeygenSession(2, 2, DEVICE)
  const { read, write } = wire(library, SERVICE)
  let commitments: Uint8Array[] = []
  return {
    first: () => ({ one: write([session.createFirstMessage()]) }),
    second(answer: { one: Payloads; two: Payloads; commitment: Uint8Array }) {
      const two = write(session.handleMessages(read(answer.one)))
      const commitment = session.calculateChainCodeCommitment()
      commitments = [commitment, answer.commitment]
      return { two, commitment, three: write(session.handleMessages(read(answer.two))) }
    },
    third(answer: { three: Payloads; four: Payloads }) {
      const four = write(session.handleMessages(read(answer.three), commitments))
      write(session.handleMessages(read(answer.four)))
      return { four, share: taken(session.keyshare()) }
    },
  }
}

export function createAtService(library: EcdsaLibrary) {
  const session = new library.KeygenSession(2, 2, SERVICE)
  const { read, write } = wire(library, DEVICE)
  let ownCommitment = new Uint8Array()
  return {
    first(request: { one: Payloads }) {
      const one = write([session.createFirstMessage()])
      const two = write(session.handleMessages(read(request.one)))
      ownCommitment = Uint8Array.from(session.calculateChainCodeCommitment())
      return { one, two, commitment: ownCommitment }
    },
    second(request: { two: Payloads; commitment: Uint8Array; three: Payloads }) {
      const three = write(session.handleMessages(read(request.two)))
      const commitments = [request.commitment, ownCommitment]
      return { three, four: write(session.handleMessages(read(request.three), commitments)) }
    },
    third(request: { four: Payloads }) {
      write(session.handleMessages(read(request.four)))
      return { share: taken(session.keyshare()) }
    },
  }
}

export function signOnDevice(library: EcdsaLibrary, share: Uint8Array, digest: Uint8Array) {
  const keyshare = library.Keyshare.fromBytes(share)
  const { publicKey } = keyshare
  const session = new library.SignSession(keyshare, ROOT)
  const { read, write } = wire(library, SERVICE)
  const handle = (payloads: Payloads) => detectCheat(() => session.handleMessages(read(payloads)))
  return {
    first: () => ({ one: write([session.createFirstMessage()]) }),
    second: (answer: { one: Payloads; two: Payloads }) => ({
      two: write(handle(answer.one)),
      three: write(handle(answer.two)),
    }),
    signature(answer: { three: Payloads; last: Payloads }): EcdsaSignature {
      write(handle(answer.three))
      session.lastMessage(digest).free()
      const [r, s] = session.combine(read(answer.last)) as [Uint8Array, Uint8Array]
      return withRecovery(bytesToNumberBE(r), bytesToNumberBE(s), digest, publicKey)
    },
  }
}

export function signAtService(library: EcdsaLibrary, share: Uint8Array) {
  const session = new library.SignSession(library.Keyshare.fromBytes(share), ROOT)
  const { read, write } = wire(library, DEVICE)
  const handle = (payloads: Payloads) => detectCheat(() => session.handleMessages(read(payloads)))
  return {
    first(request: { one: Payloads }) {
      const one = write([session.createFirstMessage()])
      return { one, two: write(handle(request.one)) }
    },
    /** Ends the session. A second signature with the same nonce would reveal the private key. */
    second(request: { two: Payloads; three: Payloads }, digest: Uint8Array) {
      const three = write(handle(request.two))
      write(handle(request.three))
      const last = write([session.lastMessage(digest)])
      session.free()
      return { three, last }
    },
  }
}

/** Finds the recovery bit, which chains require. This also verifies the signature. */
function withRecovery(r: bigint, s: bigint, digest: Uint8Array, publicKey: Uint8Array) {
  const { Point } = secp256k1
  const { Fn } = Point
  const lowS = s > Fn.ORDER / 2n ? Fn.neg(s) : s // chains accept only low s values
  const inverse = Fn.inv(lowS)
  const { x, y } = Point.BASE.mulAddUnsafe(
    Fn.mul(Fn.create(bytesToNumberBE(digest)), inverse),
    Point.fromBytes(publicKey),
    Fn.mul(r, inverse),
  )
  if (x !== r) throw new Error('签名未完成,请重试')
  return { r, s: lowS, recovery: y & 1n ? 1 : 0 } as const
}

type DecodedShare = {
  party_id: number
  public_key: ArrayLike<number>
  s_i: ArrayLike<number>
  x_i_list: ArrayLike<number>[]
}

export const ecdsaPublicKey = (share: Uint8Array) =>
  Uint8Array.from((decode(share) as DecodedShare).public_key)

/** Returns one party's part of the private key. The parts are added only for an export. */
export function ecdsaPart(share: Uint8Array): bigint {
  const { party_id: self, s_i, x_i_list } = decode(share) as DecodedShare
  const { Fn } = secp256k1.Point
  const [own, other] = [x_i_list[self], x_i_list[1 - self]].map((x) =>
    bytesToNumberBE(Uint8Array.from(x ?? [])),
  ) as [bigint, bigint]
  const atZero = Fn.div(other, Fn.sub(other, own))
  return Fn.mul(bytesToNumberBE(Uint8Array.from(s_i)), atZero)
}
