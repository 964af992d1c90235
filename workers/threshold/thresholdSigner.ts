/*
 * Opens the device's key share for one wallet and returns a signer whose signatures each need the
 * service's part too. ECDSA runs through the rounds passed in, one signature at a time and only
 * below the cheat limit. Schnorr and EdDSA start on the device, send their nonces to the cosigner
 * and finish with its answer.
 */
import { serialQueue } from '../../src/platform/serialQueue'
import { sessionToken } from '../service'
import type { Signer } from '../signer'
import { askCosigner } from './askCosigner'
import { isCheat, MAX_CHEATS, SIGNING_STOPPED } from './cheating'
import { countCheat, openShare, readDeviceKey } from './deviceKeys'
import { ecdsaPublicKey } from './ecdsa'
import * as eddsa from './eddsa'
import type { KeyRounds } from './keyRounds'
import * as taproot from './taproot'

/**
 * Shared by the whole module, so signers of different wallets also wait for each other.
 */
const ecdsaInTurn = serialQueue()

/** Creates threshold signatures (MPC) together with the service. */
export async function thresholdSigner(
  rounds: KeyRounds,
  userId: number,
  walletId: number,
): Promise<Signer> {
  const key = await readDeviceKey(userId, walletId)
  if (!key) throw new Error('本设备未持有该钱包的密钥分片,无法发起交易。请先恢复钱包。')
  const share = await openShare(walletId, key)

  return {
    addresses: key.addresses,

    async publicKey(family) {
      if (family === 'SOL') return eddsa.eddsaPublicKey(share.solana)
      if (family === 'SUI') return eddsa.eddsaPublicKey(share.sui)
      if (family === 'BTC_TR') return taproot.taprootOutputKey(share.taproot)
      return ecdsaPublicKey(share.ecdsa)
    },

    // Signs one message at a time. Otherwise a malicious service could make several attempts before the first
    // one is counted.
    ecdsa: (family, bytes, hashing) =>
      ecdsaInTurn(async () => {
        // Read again inside the queue, because `key` dates from the signer's creation and an
        // earlier signature may have raised the count since.
        const { cheats = 0 } = (await readDeviceKey(userId, walletId)) ?? key
        if (cheats >= MAX_CHEATS) throw new Error(SIGNING_STOPPED)
        const request = { walletId, key, share: share.ecdsa, family, bytes, hashing }
        return rounds.signEcdsa(sessionToken(), request).catch(async (error) => {
          // Awaited before the error is rethrown, so the next signature in the queue reads the new
          // count. Other errors leave it unchanged.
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
      // Any family but SOL signs with the Sui share.
      const device = eddsa.signOnDevice(family === 'SOL' ? share.solana : share.sui, message)
      return device.signature(
        await askCosigner(key, 'eddsa', walletId, { family, nonces: device.nonces, message }),
      )
    },
  }
}
