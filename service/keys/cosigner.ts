import * as dkls from '@silencelaboratories/dkls-wasm-ll-node'
import type { FastifyRequest } from 'fastify'
import { digestOf } from '../../workers/digestOf'
import type { Hashing } from '../../workers/signer'
import * as ecdsa from '../../workers/threshold/ecdsa'
import * as eddsa from '../../workers/threshold/eddsa'
import type { KeyShare } from '../../workers/threshold/keyShare'
import { pack, unpack } from '../../workers/threshold/packet'
import * as taproot from '../../workers/threshold/taproot'
import type { Service } from '../context'
import { ServiceError } from '../errors'
import type { keyShares } from './keyShares'
import { pending } from './pending'
import { BASE, type WalletStore } from './wallets'

type Party = ReturnType<typeof ecdsa.signAtService>
type Body = { walletId: number; packet: string }

/** The ECDSA key serves three families: what is signed for one must not pass for another. */
const HASHINGS: Record<string, Hashing[]> = {
  EVM: ['keccak256'],
  TRX: ['sha256', 'keccak256'],
  BTC: ['none', 'sha256', 'doubleSha256'],
}

/** The service's side of each signature, for the wallet's owner only. */
export function cosigner(
  { app, accounts }: Service,
  store: WalletStore,
  shares: ReturnType<typeof keyShares>,
) {
  const begun = pending<{ userId: number; party: Party }>()

  function shareFor(request: FastifyRequest<{ Body: Body }>): KeyShare {
    const share = shares.of(store.owned(request, request.body?.walletId).id)
    if (!share) throw new ServiceError(400, '这个钱包不由服务共同签名', 'NO_SHARE')
    return share
  }

  app.post<{ Body: Body }>(`${BASE}/threshold/ecdsa`, (request) => {
    const { ecdsa: share } = shareFor(request)
    const party = ecdsa.signAtService(dkls, share)
    const packet = pack(party.first(unpack(request.body.packet)))
    const { userId } = accounts.session(request)
    return { packet, signing: begun.add({ userId, party }) }
  })

  app.post<{ Body: { signing: string; packet: string } }>(
    `${BASE}/threshold/ecdsa/finish`,
    (request) => {
      const { userId } = accounts.session(request)
      const signing = begun.take(request.body?.signing)
      if (signing?.userId !== userId) {
        throw new ServiceError(410, '签名已中断,请重试', 'SIGNING_EXPIRED')
      }
      const { rounds, family, bytes, hashing } = unpack<{
        rounds: Parameters<Party['second']>[0]
        family: string
        bytes: Uint8Array
        hashing: Hashing
      }>(request.body.packet)
      if (!HASHINGS[family]?.includes(hashing)) {
        throw new ServiceError(400, '不支持签名这种内容', 'BAD_HASHING')
      }
      return { packet: pack(signing.party.second(rounds, digestOf(bytes, hashing))) }
    },
  )

  app.post<{ Body: Body }>(`${BASE}/threshold/eddsa`, (request) => {
    const { eddsa: share } = shareFor(request)
    const { nonces, message } = unpack<{
      nonces: Parameters<typeof eddsa.signAtService>[2]
      message: Uint8Array
    }>(request.body.packet)
    return { packet: pack(eddsa.signAtService(share, message, nonces)) }
  })

  app.post<{ Body: Body }>(`${BASE}/threshold/taproot`, (request) => {
    const { taproot: share } = shareFor(request)
    const { nonce, digest } = unpack<{ nonce: Uint8Array; digest: Uint8Array }>(request.body.packet)
    return { packet: pack(taproot.signAtService(share, digest, nonce)) }
  })
}
