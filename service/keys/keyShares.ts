import { createHash, createPublicKey, verify } from 'node:crypto'
import { bytesToHex } from '@noble/hashes/utils.js'
import type { Statement } from '../../workers/threshold/deviceKey'
import { ecdsaPublicKey } from '../../workers/threshold/ecdsa'
import type { KeyShare } from '../../workers/threshold/keyShare'
import { pack, unpack } from '../../workers/threshold/packet'
import { taprootInternalKey, taprootPublicKey } from '../../workers/threshold/taproot'
import type { Service } from '../context'
import { id } from '../fields'
import { takes } from '../requests'
import { BASE, type WalletStore } from './wallets'

type PublicKeys = { publicKey: string; musig2ServerPubkey: string; musig2AggPubkey: string }

/**
 * Stores the service's key share of each threshold wallet, and the device's share, which is encrypted for the
 * device.
 */
export function keyShares({ app, db }: Service, store: WalletStore) {
  db.exec(`
    create table if not exists key_shares (
      wallet_id integer primary key references wallets on delete cascade, share text not null,
      public_keys text not null, locked_device_share text not null,
      device_public_key text not null, cheats integer not null default 0);
  `)
  type Column = 'share' | 'public_keys' | 'locked_device_share' | 'device_public_key' | 'cheats'
  /** Reads one column at a time, because shares are long. */
  const read = (walletId: number, column: Column) =>
    (
      db.prepare(`select ${column} as value from key_shares where wallet_id = ?`).get(walletId) as
        | { value: string }
        | undefined
    )?.value

  const ofWallet = takes({ params: { id } })
  app.get(`${BASE}/threshold/device-share/:id`, ofWallet, (request) => ({
    share: read(store.owned(request, request.params.id).id, 'locked_device_share'),
  }))

  return {
    of(walletId: number): KeyShare | null {
      const share = read(walletId, 'share')
      return share ? unpack<KeyShare>(share) : null
    },
    /** In the format of the app's signing commands. */
    publicKeysOf(walletId: number): PublicKeys | null {
      const keys = read(walletId, 'public_keys')
      return keys ? JSON.parse(keys) : null
    },
    /** Verifies a statement that a device has signed with the wallet's key, see `signStatement`. */
    isFromDevice(walletId: number, signature: string, ...statement: Statement): boolean {
      try {
        const point = Buffer.from(read(walletId, 'device_public_key') ?? '', 'base64')
        const jwk = { kty: 'OKP', crv: 'Ed25519', x: point.toString('base64url') }
        const key = createPublicKey({ key: jwk, format: 'jwk' })
        const digest = createHash('sha256').update(JSON.stringify(statement)).digest()
        return verify(null, digest, key, Buffer.from(signature, 'base64'))
      } catch {
        return false // malformed signature, or a wallet without a device key
      }
    },
    /** Number of invalid messages from devices during signatures. */
    cheatsOf: (walletId: number) => Number(read(walletId, 'cheats')),
    countCheat(walletId: number): void {
      db.run`update key_shares set cheats = cheats + 1 where wallet_id = ${walletId}`
    },
    insert(
      walletId: number,
      share: KeyShare,
      device: { lockedShare: string; publicKey: string },
    ): void {
      const publicKeys: PublicKeys = {
        publicKey: bytesToHex(ecdsaPublicKey(share.ecdsa)),
        musig2ServerPubkey: bytesToHex(taprootPublicKey(share.taproot.secret)),
        musig2AggPubkey: bytesToHex(taprootInternalKey(share.taproot)),
      }
      db.run`insert into key_shares values (${walletId}, ${pack(share)},
        ${JSON.stringify(publicKeys)}, ${device.lockedShare}, ${device.publicKey}, 0)`
    },
  }
}
