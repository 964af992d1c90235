import * as dkls from '@silencelaboratories/dkls-wasm-ll-node'
import { z } from 'zod'
import * as ecdsa from '../../workers/threshold/ecdsa'
import * as eddsa from '../../workers/threshold/eddsa'
import { addressesOf, type KeyShare } from '../../workers/threshold/keyShare'
import { pack, unpack } from '../../workers/threshold/packet'
import { newTaprootSecret, taprootPublicKey } from '../../workers/threshold/taproot'
import type { Service } from '../context'
import { ServiceError } from '../errors'
import { clipped, id, text, whole } from '../fields'
import { takes } from '../requests'
import type { keyShares } from './keyShares'
import { packet, withPacket } from './packets'
import { pending } from './pending'
import { backup, type recovery } from './recovery'
import { BASE, type WalletStore } from './wallets'

type Begun = {
  userId: number
  walletId: number
  ecdsa: ReturnType<typeof ecdsa.createAtService>
  eddsa: ReturnType<typeof eddsa.createAtService>
  taproot: KeyShare['taproot']
}

const BITCOIN_TYPES: Record<string, string | undefined> = { BTC: 'p2wpkh', BTC_TR: 'p2tr' }

type First<Party extends { first(request: never): unknown }> = Parameters<Party['first']>[0]
type Second<Party extends { second(request: never): unknown }> = Parameters<Party['second']>[0]

/** The service's side of making a threshold wallet, in three requests. */
export function creation(
  { app, db, accounts }: Service,
  store: WalletStore,
  shares: ReturnType<typeof keyShares>,
  { backUp }: ReturnType<typeof recovery>,
) {
  const begun = pending<Begun>()
  const agreed = pending<Omit<Begun, 'eddsa'> & { eddsa: KeyShare['eddsa'] }>()
  const expired = () => new ServiceError(410, '钱包创建已中断,请重试', 'CREATION_EXPIRED')

  function begin(userId: number, first: string) {
    const device = unpack<{
      ecdsa: First<Begun['ecdsa']>
      eddsa: Parameters<typeof eddsa.createAtService>[0]
      taproot: Uint8Array
    }>(first)
    const secret = newTaprootSecret()
    const parties = {
      ecdsa: ecdsa.createAtService(dkls),
      eddsa: eddsa.createAtService(device.eddsa),
    }
    const walletId = store.reserveId()
    return {
      walletId,
      packet: pack({
        ecdsa: parties.ecdsa.first(device.ecdsa),
        eddsa: parties.eddsa.first(),
        taproot: taprootPublicKey(secret),
      }),
      creation: begun.add({
        userId,
        walletId,
        ...parties,
        taproot: { secret, partner: device.taproot },
      }),
    }
  }

  app.post(`${BASE}/threshold/create`, takes({ body: { packet } }), (request) => {
    const { userId } = accounts.session(request)
    return withPacket(() => begin(userId, request.body.packet))
  })

  app.post(
    `${BASE}/threshold/create/agree`,
    takes({ body: { creation: text(), packet } }),
    (request) => {
      const { userId } = accounts.session(request)
      const wallet = begun.take(request.body.creation)
      if (wallet?.userId !== userId) throw expired()
      return withPacket(() => {
        const device = unpack<{ ecdsa: Second<Begun['ecdsa']>; eddsa: Second<Begun['eddsa']> }>(
          request.body.packet,
        )
        return {
          packet: pack({ ecdsa: wallet.ecdsa.second(device.ecdsa) }),
          creation: agreed.add({ ...wallet, eddsa: wallet.eddsa.second(device.eddsa) }),
        }
      })
    },
  )

  const last = takes({
    body: {
      walletId: id,
      creation: text(),
      packet,
      label: clipped(64),
      hdIndex: whole(),
      device: z.object({ lockedShare: packet, publicKey: text() }),
      backup: z.object(backup),
    },
  })
  app.post(`${BASE}/threshold/create/finish`, last, (request) => {
    const { userId } = accounts.session(request)
    const { walletId, creation, packet, label, hdIndex, device, backup } = request.body
    // The answer to the first attempt may have been lost on its way.
    if (store.get(walletId)?.userId === userId) return { walletId }

    const wallet = agreed.take(creation)
    if (wallet?.userId !== userId || wallet.walletId !== walletId) throw expired()
    const { share } = withPacket(() => wallet.ecdsa.third(unpack(packet)))
    const keyShare = { ecdsa: share, eddsa: wallet.eddsa, taproot: wallet.taproot }
    const addressList = Object.entries(addressesOf(keyShare)).map(([family, address]) => ({
      family,
      address,
      subtype: BITCOIN_TYPES[family],
    }))
    const stored = db.transaction(() => {
      const stored = store.insert({
        id: walletId,
        userId,
        label: label,
        scheme: 'dkls23_2of3',
        hdIndex,
        addressList,
      })
      shares.insert(walletId, keyShare, device)
      backUp(userId, backup, store.of(userId).length === 1)
      return stored
    })()
    store.changed(stored)
    return { walletId }
  })
}
