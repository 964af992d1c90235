import { getChains } from '../../chains/catalogue'
import { findNetwork, ownNetworks } from '../../wallet/pickers/customNetworks'

/** Returns 0, which is no valid chain ID, for other chain families. */
export const chainIdOf = (key: string): number => findNetwork(key)?.chainId ?? 0

/** Returns the EVM networks that sites can use, custom ones last. */
export const pageChains = (): string[] =>
  [
    ...getChains().filter(({ family, chainId }) => family === 'EVM' && chainId),
    ...ownNetworks(),
  ].map(({ key }) => key)

export const keyOfChainId = (id: number): string | undefined =>
  pageChains().find((key) => chainIdOf(key) === id)
