import { sessionToken } from '../service'
import type { Signer } from '../signer'
import { askCosigner } from './askCosigner'
import { isCheat, MAX_CHEATS, SIGNING_STOPPED } from './cheating'
import { countCheat, openShare, readDeviceKey } from './deviceKeys'
import { ecdsaPublicKey } from './ecdsa'
import * as eddsa from './eddsa'
import type { KeyRounds } from './keyRounds'
import { addressesOf } from './keyShare'
import * as taproot from './taproot'

/** Public, and slow to compute. */
const addressesByWallet = new Map<number, ReturnType<typeof addressesOf>>()

/**
 * One key serves Solana and Sui, and Sui signs 32-byte digests: a page that asks for a Solana message
 * could get a signature that spends the Sui coins. No digest is made of letters and digits alone.
 */
const mayBeSuiDigest = (message: Uint8Array) =>
  message.length === 32 && !/^[\w-]+$/.test(new TextDecoder().decode(message))

let lastEcdsa: Promise<unknown> = Promise.resolve()
function inTurn<Result>(sign: () => Promise<Result>): Promise<Result> {
  const run = lastEcdsa.then(sign, sign)
  lastEcdsa = run
  return run
}

/** Signs together with the service. */
export async function thresholdSigner(
  rounds: KeyRounds,
  userId: number,
  walletId: number,
): Promise<Signer> {
  const key = await readDeviceKey(userId, walletId)
  if (!key) throw new Error('本设备未持有该钱包的密钥分片,无法发起交易。请先恢复钱包。')
  const share = await openShare(walletId, key)

  const addresses = addressesByWallet.get(walletId) ?? addressesOf(share)
  addressesByWallet.set(walletId, addresses)

  return {
    addresses,

    async publicKey(family) {
      if (family === 'SOL' || family === 'SUI') return eddsa.eddsaPublicKey(share.eddsa)
      if (family === 'BTC_TR') return taproot.taprootOutputKey(share.taproot)
      return ecdsaPublicKey(share.ecdsa)
    },

    // One at a time: a cheating service must not get several tries before the first is counted.
    ecdsa: (family, bytes, hashing) =>
      inTurn(async () => {
        const { cheats = 0 } = (await readDeviceKey(userId, walletId)) ?? key
        if (cheats >= MAX_CHEATS) throw new Error(SIGNING_STOPPED)
        const request = { walletId, key, share: share.ecdsa, family, bytes, hashing }
        return rounds.signEcdsa(sessionToken(), request).catch(async (error) => {
          if (isCheat(error)) await countCheat(userId, walletId)
          throw error
        })
      }),

    async schnorr(digest) {
      const device = taproot.signOnDevice(share.taproot, digest)
      return device.signature(
        await askCosigner(key, 'taproot', walletId, { nonce: device.nonce, digest }),
      )
    },

    async eddsa(family, message) {
      if (family === 'SOL' && mayBeSuiDigest(message)) throw new Error('不支持签名这种内容')
      const device = eddsa.signOnDevice(share.eddsa, message)
      return device.signature(
        await askCosigner(key, 'eddsa', walletId, { nonces: device.nonces, message }),
      )
    },
  }
}
