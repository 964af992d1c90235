/*
 * Runs the device's half of key creation and ECDSA signing, passing packets to and from the
 * service. Creation advances the ECDSA, Solana, Sui and Taproot keys together, so they share two
 * requests instead of needing their own. The state between rounds lives only in local variables,
 * so a failed request rejects the whole run and the caller has to start again. Nothing is stored
 * here: the caller gets the finished share.
 */
import { digestOf } from '../digestOf'
import { callService } from '../service'
import type { EcdsaSignature, Hashing } from '../signer'
import { askCosigner } from './askCosigner'
import type { DeviceKey } from './deviceKey'
import * as ecdsa from './ecdsa'
import * as eddsa from './eddsa'
import type { KeyShare } from './keyShare'
import { pack, unpack } from './packet'
import { newTaprootSecret, taprootPublicKey } from './taproot'

type EcdsaRequest = {
  walletId: number
  key: DeviceKey
  share: Uint8Array
  family: string
  bytes: Uint8Array
  hashing: Hashing
}

type NewKeys = {
  walletId: number
  creation: string
  share: KeyShare
  /** The device's last message, with which the service completes its share. */
  last: string
}

/** The device's side of all slow protocols. */
export type KeyRounds = {
  /** Creates all key shares together with the service. Neither side learns the other's share. */
  createKeys(token: string): Promise<NewKeys>
  signEcdsa(token: string, request: EcdsaRequest): Promise<EcdsaSignature>
}

/**
 * Derived from the service's functions, so a change to its messages shows up here as a type error.
 */
type ServiceSide = ReturnType<typeof ecdsa.createAtService>
type EddsaAnswer = ReturnType<ReturnType<typeof eddsa.createAtService>['first']>
type FirstAnswer = {
  ecdsa: ReturnType<ServiceSide['first']>
  solana: EddsaAnswer
  sui: EddsaAnswer
  taproot: Uint8Array
}

export const keyRounds = (library: ecdsa.EcdsaLibrary): KeyRounds => ({
  async createKeys(token) {
    const device = {
      ecdsa: ecdsa.createOnDevice(library),
      solana: eddsa.createOnDevice(),
      sui: eddsa.createOnDevice(),
    }
    const secret = newTaprootSecret()

    type StartedCreation = { walletId: number; creation: string; packet: string }
    const opening = pack({
      ecdsa: device.ecdsa.first(),
      solana: device.solana.first(),
      sui: device.sui.first(),
      taproot: taprootPublicKey(secret),
    })
    const started = await callService<StartedCreation>('/threshold/create', {
      token,
      body: { packet: opening },
    })
    // The type argument isn't checked at runtime; `unpack` only limits the number of values and
    // the tags.
    const first = unpack<FirstAnswer>(started.packet)
    // The Solana and Sui shares are complete after this step, but the service still needs the
    // returned parts. ECDSA takes one more exchange.
    const solana = device.solana.second(first.solana)
    const sui = device.sui.second(first.sui)

    const packet = pack({
      ecdsa: device.ecdsa.second(first.ecdsa),
      solana: { part: solana.part },
      sui: { part: sui.part },
    })
    const body = { creation: started.creation, packet }
    const agreed = await callService<Omit<StartedCreation, 'walletId'>>('/threshold/create/agree', {
      token,
      body,
    })
    const second = unpack<{ ecdsa: ReturnType<ServiceSide['second']> }>(agreed.packet)
    // `four` isn't sent here. It leaves as `last`, and the service can't complete its ECDSA share
    // until the caller delivers it.
    const { share: ecdsaShare, four } = device.ecdsa.third(second.ecdsa)

    return {
      walletId: started.walletId,
      creation: agreed.creation,
      last: pack({ four }),
      share: {
        ecdsa: ecdsaShare,
        solana: solana.share,
        sui: sui.share,
        taproot: { secret, partner: first.taproot },
      },
    }
  },

  async signEcdsa(token, { walletId, key, share, family, bytes, hashing }) {
    const device = ecdsa.signOnDevice(library, share, digestOf(bytes, hashing))
    type First = Parameters<typeof device.second>[0] & { signing: string }
    const first = await askCosigner<First>(key, 'ecdsa', walletId, device.first(), token)
    // The request carries the original bytes and the hashing, not the digest that the device
    // signs.
    const message = { rounds: device.second(first), family, bytes, hashing }
    return device.signature(await askCosigner(key, 'ecdsa/finish', first.signing, message, token))
  },
})
