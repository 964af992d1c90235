import type { Service } from './context'
import { comparable } from './wallet/base'

/**
 * Returns the users who have proven that they own an address. Anybody could store the address of a
 * successful trader.
 */
export const ownersOf = ({ wallets }: Service, address: string): number[] =>
  [...new Set(wallets.withAddress(address).map(({ userId }) => userId))].filter((userId) =>
    wallets.proven(userId).some((proven) => comparable(proven.address) === comparable(address)),
  )
