import * as dkls from '@silencelaboratories/dkls-wasm-ll-node'
import * as ecdsa from '../../workers/threshold/ecdsa'
import * as eddsa from '../../workers/threshold/eddsa'
import { addressesOf, type KeyShare } from '../../workers/threshold/keyShare'
import { pack, unpack } from '../../workers/threshold/packet'
import { newTaprootSecret, taprootPublicKey } from '../../workers/threshold/taproot'
import type { Service } from '../context'
import { ServiceError } from '../errors'
import type { keyShares } from './keyShares'
import { pending } from './pending'
import type { Backup, recovery } from './recovery'
import { BASE, type WalletStore } from './wallets'

type Begun = {
  userId: number
  walletId: number
  ecdsa: ReturnType<typeof ecdsa.createAtService>
  eddsa: ReturnType<typeof eddsa.createAtService>
  taproot: KeyShare['taproot']
}

type Finish = {
  walletId: number
  creation: string
  packet: string
  label: string
  hdIndex: number
  device: { lockedShare: string; publicKey: string }
  backup: Backup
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

  app.post<{ Body: { packet: string } }>(`${BASE}/threshold/create`, (request) => {
    const { userId } = accounts.session(request)
    const device = unpack<{
      ecdsa: First<Begun['ecdsa']>
      eddsa: Parameters<typeof eddsa.createAtService>[0]
      taproot: Uint8Array
    }>(request.body.packet)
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
  })

  app.post<{ Body: { creation: string; packet: string } }>(
    `${BASE}/threshold/create/agree`,
    (request) => {
      const { userId } = accounts.session(request)
      const wallet = begun.take(request.body.creation)
      if (wallet?.userId !== userId) throw expired()
      const device = unpack<{ ecdsa: Second<Begun['ecdsa']>; eddsa: Second<Begun['eddsa']> }>(
        request.body.packet,
      )
      const packet = pack({ ecdsa: wallet.ecdsa.second(device.ecdsa) })
      return {
        packet,
        creation: agreed.add({ ...wallet, eddsa: wallet.eddsa.second(device.eddsa) }),
      }
    },
  )

  app.post<{ Body: Finish }>(`${BASE}/threshold/create/finish`, (request) => {
    const { userId } = accounts.session(request)
    const { walletId, creation, packet, label, hdIndex, device, backup } = request.body
    // The answer to the first attempt may have been lost on its way.
    if (store.get(walletId)?.userId === userId) return { walletId }

    const wallet = agreed.take(creation)
    if (wallet?.userId !== userId || wallet.walletId !== walletId) throw expired()
    const { share } = wallet.ecdsa.third(unpack(packet))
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
        label: String(label).slice(0, 64),
        scheme: 'dkls23_2of3',
        hdIndex: Number(hdIndex) || 0,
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
