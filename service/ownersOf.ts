import type { Service } from './context'
import { comparable } from './wallet/base'

/** Who surely has the keys of an address: anybody can store that of a good trader. */
export const ownersOf = ({ wallets }: Service, address: string): number[] =>
  [...new Set(wallets.withAddress(address).map(({ userId }) => userId))].filter((userId) =>
    wallets.proven(userId).some((own) => comparable(own.address) === comparable(address)),
  )
