/*
 * Answers a device's requests to sign with the service's share of a wallet's keys. Each request
 * passes a check that the device has the wallet's key before any share is used. ECDSA takes two
 * requests, with the session kept in pendingSignatures between them, whereas EdDSA and Taproot
 * answer in one. Cheating in an ECDSA step is counted per wallet and reported to the owner, and at
 * MAX_CHEATS the service refuses further steps.
 */
import { digestOf } from '../../workers/digestOf'
import type { Hashing } from '../../workers/signer'
import type { CosignerRequest } from '../../workers/threshold/askCosigner'
import { isCheat, MAX_CHEATS, SIGNING_STOPPED } from '../../workers/threshold/cheating'
import * as ecdsa from '../../workers/threshold/ecdsa'
import * as eddsa from '../../workers/threshold/eddsa'
import type { KeyShare } from '../../workers/threshold/keyShare'
import { pack } from '../../workers/threshold/packet'
import * as taproot from '../../workers/threshold/taproot'
import type { Service, StoredWallet } from '../context'
import { ServiceError, tooManyRequests } from '../errors'
import { id, text } from '../fields'
import { takes } from '../requests'
import type { Notices } from '../wallet/notices'
import { acquireEcdsaLibrary, releaseEcdsaLibrary } from './ecdsaLibrary'
import type { keyShares } from './keyShares'
import { packet, sealed, take } from './packets'
import { pending } from './pending'
import { BASE, type WalletStore } from './wallets'

type Party = ReturnType<typeof ecdsa.signAtService>
type Asked = Parameters<WalletStore['owned']>[0]

/**
 * Hash functions by chain family. They share the ECDSA key, so a signature for one must not be valid for
 * another.
 */
const HASHINGS: Record<string, Hashing[]> = {
  EVM: ['keccak256'],
  TRX: ['sha256', 'keccak256'],
  BTC: ['doubleSha256'],
}

/** The service's side of each signature. Requires a device with the wallet's key. */
export function cosigner(
  { app, accounts, isWithinLimit }: Service,
  store: WalletStore,
  shares: ReturnType<typeof keyShares>,
  news: Notices,
) {
  // Holds the first half of an ECDSA signature until the finish request. The library copy stays
  // with its session, so that it can go back to the pool once the signature is complete.
  const pendingSignatures = pending<{
    wallet: StoredWallet
    party: Party
    library: ecdsa.EcdsaLibrary
  }>()

  // The path, the subject and the packet are all part of the check, so callers must pass the path
  // of their own route, such as "ecdsa/finish".
  function ensureFromDevice(path: string, { id }: StoredWallet, request: CosignerRequest) {
    const { about, packet, proof } = request
    if (shares.isFromDevice(id, proof, 'sign', path, about, packet)) return
    throw new ServiceError(403, '这台设备没有这个钱包的密钥', 'NOT_THE_DEVICE')
  }

  /** Returns the wallet of a signing request and the service's key share. */
  function ownKeys(path: string, request: Asked & { body: CosignerRequest }) {
    // Ownership comes first, then the device, then the limit: a device without the key gets a 403
    // even if the wallet has reached its limit. The finish request doesn't come through here, so
    // an ECDSA signature is checked against the limit once.
    const wallet = store.owned(request, Number(request.body.about))
    ensureFromDevice(path, wallet, request.body)
    if (!isWithinLimit('signatures', wallet.id)) throw tooManyRequests()
    return { wallet, share: shares.of(wallet.id) as KeyShare }
  }

  /**
   * Runs one step of an ECDSA signature. Checks the count in every step, because signatures can run in
   * parallel.
   */
  function step<Result>({ id, userId, label }: StoredWallet, run: () => Result): Result {
    if (shares.cheatsOf(id) >= MAX_CHEATS) {
      throw new ServiceError(403, SIGNING_STOPPED, 'SIGNING_STOPPED')
    }
    try {
      return run()
    } catch (error) {
      // Other errors pass through uncounted, so an ordinary failure doesn't bring the wallet
      // closer to the stop.
      if (!isCheat(error)) throw error
      shares.countCheat(id)
      news.add(userId, {
        box: 'security',
        kind: 'security.signing',
        severity: 'alert',
        title: '有人试图窃取钱包密钥',
        body: '有设备用「{wallet}」的密钥发来了伪造的签名数据,没有签名。请注销不认识的设备,并尽快把资产转到新钱包。',
        values: { wallet: label },
      })
      throw new ServiceError(400, '签名数据有误,没有签名', 'CHEATED')
    }
  }

  // Here "about" is the number of a wallet. In the finish request it is the ID of a pending
  // signature.
  const aboutWallet = takes({ body: { about: id, packet, proof: sealed } })

  app.post(`${BASE}/threshold/ecdsa`, aboutWallet, (request) => {
    const { wallet, share } = ownKeys('ecdsa', request)
    return take(request.body.packet, (message: Parameters<Party['first']>[0]) => {
      const library = acquireEcdsaLibrary()
      const session = ecdsa.signAtService(library, share.ecdsa)
      // If this throws, nothing is added to pendingSignatures and the library copy is not put back
      // in the pool.
      const answer = step(wallet, () => session.first(message))
      const signing = pendingSignatures.add({ wallet, party: session, library }, wallet.id)
      return { packet: pack({ ...answer, signing }) }
    })
  })

  const aboutSignature = takes({ body: { about: text(), packet, proof: sealed } })
  app.post(`${BASE}/threshold/ecdsa/finish`, aboutSignature, (request) => {
    const { userId } = accounts.session(request)
    const signing = pendingSignatures.take(request.body.about)
    // An unknown ID gives undefined, which differs from the user's ID, so it gets the same 410 as
    // a signature of another user.
    if (signing?.wallet.userId !== userId) {
      throw new ServiceError(410, '签名已中断,请重试', 'SIGNING_EXPIRED')
    }
    const { wallet, party: session, library } = signing
    // The finish request needs its own proof, because its path and packet differ from those of the
    // first.
    ensureFromDevice('ecdsa/finish', wallet, request.body)
    type Message = {
      rounds: Parameters<Party['second']>[0]
      family: string
      bytes: Uint8Array
      hashing: Hashing
    }
    return take(request.body.packet, ({ rounds, family, bytes, hashing }: Message) => {
      // An unknown family has no list and is refused as well. For example, TRX with "keccak256"
      // passes, but BTC with "keccak256" gets a 400.
      if (!HASHINGS[family]?.includes(hashing)) {
        throw new ServiceError(400, '不支持签名这种内容', 'BAD_HASHING')
      }
      // The digest is computed here from the bytes, so the service knows which hash function
      // produced what it signs.
      const digest = digestOf(bytes, hashing)
      const answer = step(wallet, () => session.second(rounds, digest))
      // Must stay after the second step: if that throws, this line is skipped and the copy never
      // returns to the pool.
      releaseEcdsaLibrary(library)
      return { packet: pack(answer) }
    })
  })

  // One request is enough because the device sends its nonces along with the message. Nothing is
  // kept afterwards.
  app.post(`${BASE}/threshold/eddsa`, aboutWallet, (request) => {
    const { share } = ownKeys('eddsa', request)
    type Message = {
      family: 'SOL' | 'SUI'
      nonces: Parameters<typeof eddsa.signAtService>[2]
      message: Uint8Array
    }
    return take(request.body.packet, ({ family, nonces, message }: Message) => {
      const keyShare = family === 'SOL' ? share.solana : share.sui
      // The message goes in whole, without a digest or a hash function to check.
      return { packet: pack(eddsa.signAtService(keyShare, message, nonces)) }
    })
  })

  // Also a single round: the device's nonce and the digest arrive together, and the answer
  // completes the service's part.
  app.post(`${BASE}/threshold/taproot`, aboutWallet, (request) => {
    const { share } = ownKeys('taproot', request)
    type Message = { nonce: Uint8Array; digest: Uint8Array }
    return take(request.body.packet, ({ nonce, digest }: Message) => ({
      packet: pack(taproot.signAtService(share.taproot, digest, nonce)),
    }))
  })
}
