import { proveAddress } from '../addressProof'
import { callService } from '../service'
import type { AddressKey } from './derive'

/** Returns an address without its private key. */
export const publicPart = ({ family, subtype, address }: AddressKey) => ({
  family,
  subtype,
  address,
})

/**
 * Registers the addresses of a wallet in the service and proves them. Without a `walletId`, creates a new
 * wallet. `keep` stores its keys first, because nobody may send money to an address without a key.
 */
export async function register(
  keys: AddressKey[],
  wallet: { walletId?: number; label?: string },
  keep?: (newWalletId: number) => Promise<void>,
): Promise<number> {
  const { challenge, walletId: newWalletId } = await callService<{
    challenge: string
    walletId: number
  }>('/wallet/address/challenge', { body: {} })
  await keep?.(newWalletId)
  const body = {
    ...wallet,
    addresses: keys.map(publicPart),
    challenge,
    proofs: keys.map((key) => proveAddress(key, key.privateKey, challenge)),
  }
  const { walletId } = await callService<{ walletId: number }>('/wallet/private-key', { body })
  return walletId
}
