import { proveAddress } from '../addressProof'
import { callService } from '../service'
import type { AddressKey } from './derive'

/** An address as the app and the service know it, without its key. */
export const publicPart = ({ family, subtype, address }: AddressKey) => ({
  family,
  subtype,
  address,
})

/** Tells the service a wallet's addresses and proves them: a new wallet, or more of a known one. */
export async function register(
  keys: AddressKey[],
  wallet: { label?: string } | { walletId: number },
): Promise<number> {
  const { challenge } = await callService<{ challenge: string }>('/wallet/address/challenge', {
    body: {},
  })
  const { walletId } = await callService<{ walletId: number }>('/wallet/private-key', {
    body: {
      ...wallet,
      addresses: keys.map(publicPart),
      challenge,
      proofs: keys.map((key) => proveAddress(key, key.privateKey, challenge)),
    },
  })
  return walletId
}
