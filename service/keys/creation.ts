/*
 * Creates the service's key shares of a new wallet together with a device and stores them at the
 * end. The ID returned by each of the first two requests must be sent with the next one, and the
 * state moves from started to keysReady in between. Nothing is written to the wallet tables before
 * the finish request, which saves the wallet, the share and the backup in one transaction. A
 * repeated finish request returns the same wallet ID.
 */
import { z } from 'zod'
import * as ecdsa from '../../workers/threshold/ecdsa'
import * as eddsa from '../../workers/threshold/eddsa'
import { addressesOf, type KeyShare } from '../../workers/threshold/keyShare'
import { pack } from '../../workers/threshold/packet'
import { newTaprootSecret, taprootPublicKey } from '../../workers/threshold/taproot'
import type { Service } from '../context'
import { ServiceError } from '../errors'
import { id, text, truncated, whole } from '../fields'
import { takes } from '../requests'
import { acquireEcdsaLibrary } from './ecdsaLibrary'
import type { keyShares } from './keyShares'
import { packet, sealed, take } from './packets'
import { pending } from './pending'
import { backup, type recovery } from './recovery'
import { BASE, type WalletStore } from './wallets'

/**
 * What the service remembers after the first request. The ECDSA, Solana and Sui entries are
 * running protocols, while the Taproot keys are already complete.
 */
type Begun = {
  userId: number
  walletId: number
  ecdsa: ReturnType<typeof ecdsa.createAtService>
  solana: ReturnType<typeof eddsa.createAtService>
  sui: ReturnType<typeof eddsa.createAtService>
  taproot: KeyShare['taproot']
}

/**
 * Only the two Bitcoin families have a subtype. For others, such as EVM, the lookup gives
 * undefined.
 */
const BITCOIN_TYPES: Record<string, string | undefined> = { BTC: 'p2wpkh', BTC_TR: 'p2tr' }

/**
 * The parameter type "never" lets a party with any message type match, from which the type of its
 * first message is then read.
 */
type First<Party extends { first(request: never): unknown }> = Parameters<Party['first']>[0]
type Second<Party extends { second(request: never): unknown }> = Parameters<Party['second']>[0]

/** The service's side of creating a threshold wallet, in three requests. */
export function creation(
  { app, db, accounts }: Service,
  store: WalletStore,
  shares: ReturnType<typeof keyShares>,
  { backUp }: ReturnType<typeof recovery>,
) {
  const started = pending<Begun>()
  // After the second request, Solana and Sui are finished shares instead of running protocols.
  // ECDSA still has a third step to go.
  const keysReady = pending<Omit<Begun, 'solana' | 'sui'> & Pick<KeyShare, 'solana' | 'sui'>>()
  const expired = () => new ServiceError(410, '钱包创建已中断,请重试', 'CREATION_EXPIRED')

  app.post(`${BASE}/threshold/create`, takes({ body: { packet } }), (request) => {
    const { userId } = accounts.session(request)
    type Message = {
      ecdsa: First<Begun['ecdsa']>
      solana: Parameters<typeof eddsa.createAtService>[0]
      sui: Parameters<typeof eddsa.createAtService>[0]
      taproot: Uint8Array
    }
    return take(request.body.packet, (device: Message) => {
      const secret = newTaprootSecret()
      // The ECDSA copy is not released after creation, since the pool accepts copies only after a
      // valid signature.
      const parties = {
        ecdsa: ecdsa.createAtService(acquireEcdsaLibrary()),
        solana: eddsa.createAtService(device.solana),
        sui: eddsa.createAtService(device.sui),
      }
      const packet = pack({
        ecdsa: parties.ecdsa.first(device.ecdsa),
        solana: parties.solana.first(),
        sui: parties.sui.first(),
        taproot: taprootPublicKey(secret),
      })
      // The ID is reserved before the wallet exists, so that the device knows it early and can
      // repeat the finish request with it.
      const walletId = store.reserveId()
      // Taproot needs no further round: the service keeps its own secret and the device's part,
      // and the device gets the public key in the packet.
      const taproot = { secret, partner: device.taproot }
      const creation = started.add({ userId, walletId, ...parties, taproot }, userId)
      return { walletId, packet, creation }
    })
  })

  const agreement = takes({ body: { creation: text(), packet } })
  app.post(`${BASE}/threshold/create/agree`, agreement, (request) => {
    const { userId } = accounts.session(request)
    const wallet = started.take(request.body.creation)
    // Covers both an unknown ID, where the user is undefined, and a creation begun by another
    // user.
    if (wallet?.userId !== userId) throw expired()
    type Message = {
      ecdsa: Second<Begun['ecdsa']>
      solana: Second<Begun['solana']>
      sui: Second<Begun['sui']>
    }
    return take(request.body.packet, (device: Message) => {
      // Only ECDSA has an answer for the device in this round. The second steps of Solana and Sui
      // return the shares to keep.
      const packet = pack({ ecdsa: wallet.ecdsa.second(device.ecdsa) })
      const solana = wallet.solana.second(device.solana)
      const sui = wallet.sui.second(device.sui)
      return { packet, creation: keysReady.add({ ...wallet, solana, sui }, userId) }
    })
  })

  const finish = takes({
    body: {
      walletId: id,
      creation: text(),
      packet,
      label: truncated(64),
      hdIndex: whole(1_000_000),
      device: z.object({ lockedShare: packet, publicKey: sealed }),
      backup: z.object(backup),
    },
  })
  app.post(`${BASE}/threshold/create/finish`, finish, (request) => {
    const { userId } = accounts.session(request)
    const { walletId, creation, packet, label, hdIndex, device, backup } = request.body
    // The wallet exists already, so the first response was lost.
    if (store.get(walletId)?.userId === userId) return { walletId }

    const wallet = keysReady.take(creation)
    // The wallet ID must be the one reserved in the first request, so a client can't finish a
    // creation under another number.
    if (wallet?.userId !== userId || wallet.walletId !== walletId) throw expired()
    // The third step yields the ECDSA share, the last one missing from the complete key share.
    const { share } = take(packet, (message: Parameters<Begun['ecdsa']['third']>[0]) =>
      wallet.ecdsa.third(message),
    )
    const { solana, sui, taproot } = wallet
    const keyShare = { ecdsa: share, solana, sui, taproot }
    // The addresses are derived from the new key share, not taken from the request. For example,
    // the entry BTC_TR gets the subtype "p2tr".
    const addressList = Object.entries(addressesOf(keyShare)).map(([family, address]) => ({
      family,
      address,
      subtype: BITCOIN_TYPES[family],
    }))
    // All three are stored or none: if the backup fails, no wallet remains without one.
    const stored = db.transaction(() => {
      const scheme = 'dkls23_2of3'
      const wallet = { id: walletId, userId, label, scheme, hdIndex, addressList } as const
      const stored = store.insert(wallet, request)
      shares.insert(walletId, keyShare, device)
      backUp(userId, backup, request)
      return stored
    })()
    // Called after the transaction, so a creation that was rolled back is not announced.
    store.changed(stored)
    return { walletId }
  })
}
