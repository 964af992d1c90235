import * as dkls from '@silencelaboratories/dkls-wasm-ll-node'
import type { FastifyRequest } from 'fastify'
import { z } from 'zod'
import { digestOf } from '../../workers/digestOf'
import type { Hashing } from '../../workers/signer'
import type { CosignerRequest } from '../../workers/threshold/askCosigner'
import { isCheat, MAX_CHEATS, SIGNING_STOPPED } from '../../workers/threshold/cheating'
import { isSigned } from '../../workers/threshold/deviceKey'
import * as ecdsa from '../../workers/threshold/ecdsa'
import * as eddsa from '../../workers/threshold/eddsa'
import type { KeyShare } from '../../workers/threshold/keyShare'
import { pack, unpack } from '../../workers/threshold/packet'
import * as taproot from '../../workers/threshold/taproot'
import type { Service, StoredWallet } from '../context'
import { ServiceError } from '../errors'
import { text } from '../fields'
import { takes } from '../requests'
import type { Notices } from '../wallet/notices'
import type { keyShares } from './keyShares'
import { packet, withPacket } from './packets'
import { pending } from './pending'
import { BASE, type WalletStore } from './wallets'

type Party = ReturnType<typeof ecdsa.signAtService>
type Request = Pick<FastifyRequest, 'headers'> & { body: CosignerRequest }

const message = takes({
  body: { about: z.union([z.number(), text()]), packet, proof: text() } satisfies Record<
    keyof CosignerRequest,
    z.ZodType
  >,
})

/** The ECDSA key serves three families: what is signed for one must not pass for another. */
const HASHINGS: Record<string, Hashing[]> = {
  EVM: ['keccak256'],
  TRX: ['sha256', 'keccak256'],
  BTC: ['none', 'sha256', 'doubleSha256'],
}

/** The service's side of each signature, for the wallet's owner on a device that has the keys. */
export function cosigner(
  { app, accounts }: Service,
  store: WalletStore,
  shares: ReturnType<typeof keyShares>,
  news: Notices,
) {
  const begun = pending<{ wallet: StoredWallet; party: Party }>()

  /** The message, once it is sure that a device with this wallet's key sent it. */
  function read<Message>({ body }: Request, path: string, wallet: StoredWallet): Message {
    const { about, packet, proof } = body
    const deviceKey = shares.devicePublicKeyOf(wallet.id) ?? ''
    if (!isSigned(deviceKey, proof, 'sign', path, about, packet)) {
      throw new ServiceError(403, '这台设备没有这个钱包的密钥', 'NOT_THE_DEVICE')
    }
    return unpack<Message>(packet)
  }

  function ownKeys(request: Request): { wallet: StoredWallet; share: KeyShare } {
    const wallet = store.owned(request, Number(request.body.about))
    const share = shares.of(wallet.id)
    if (!share) throw new ServiceError(400, '这个钱包不由服务共同签名', 'NO_SHARE')
    return { wallet, share }
  }

  /** A step of an ECDSA signature. Several may be open at once, so each looks at the count. */
  function step<Result>({ id, userId, label }: StoredWallet, take: () => Result): Result {
    if (shares.cheatsOf(id) >= MAX_CHEATS) {
      throw new ServiceError(403, SIGNING_STOPPED, 'SIGNING_STOPPED')
    }
    try {
      return take()
    } catch (error) {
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

  const answer = (path: string, sign: (request: Request) => { packet: string }) =>
    app.post(`${BASE}/threshold/${path}`, message, (request) => withPacket(() => sign(request)))

  answer('ecdsa', (request) => {
    const { wallet, share } = ownKeys(request)
    const message = read<Parameters<Party['first']>[0]>(request, 'ecdsa', wallet)
    const party = ecdsa.signAtService(dkls, share.ecdsa)
    const answer = step(wallet, () => party.first(message))
    return { packet: pack({ ...answer, signing: begun.add({ wallet, party }) }) }
  })

  answer('ecdsa/finish', (request) => {
    const { userId } = accounts.session(request)
    const signing = begun.take(String(request.body.about))
    if (signing?.wallet.userId !== userId) {
      throw new ServiceError(410, '签名已中断,请重试', 'SIGNING_EXPIRED')
    }
    const { wallet, party } = signing
    const { rounds, family, bytes, hashing } = read<{
      rounds: Parameters<Party['second']>[0]
      family: string
      bytes: Uint8Array
      hashing: Hashing
    }>(request, 'ecdsa/finish', wallet)
    if (!HASHINGS[family]?.includes(hashing)) {
      throw new ServiceError(400, '不支持签名这种内容', 'BAD_HASHING')
    }
    return { packet: pack(step(wallet, () => party.second(rounds, digestOf(bytes, hashing)))) }
  })

  answer('eddsa', (request) => {
    const { wallet, share } = ownKeys(request)
    const { nonces, message } = read<{
      nonces: Parameters<typeof eddsa.signAtService>[2]
      message: Uint8Array
    }>(request, 'eddsa', wallet)
    return { packet: pack(eddsa.signAtService(share.eddsa, message, nonces)) }
  })

  answer('taproot', (request) => {
    const { wallet, share } = ownKeys(request)
    const { nonce, digest } = read<{ nonce: Uint8Array; digest: Uint8Array }>(
      request,
      'taproot',
      wallet,
    )
    return { packet: pack(taproot.signAtService(share.taproot, digest, nonce)) }
  })
}
