import { CHAINS } from '../../chains/catalogue'
import { findNetwork, ownNetworks } from '../../wallet/pickers/customNetworks'

/** Zero for a chain without a number: no page takes that for another network. */
export const chainIdOf = (key: string): number => findNetwork(key)?.chainId ?? 0

/** The networks that pages can be switched to, the user's own ones last. */
export const pageChains = (): string[] =>
  [...CHAINS.filter(({ family, chainId }) => family === 'EVM' && chainId), ...ownNetworks()].map(
    ({ key }) => key,
  )

export const keyOfChainId = (id: number): string | undefined =>
  pageChains().find((key) => chainIdOf(key) === id)
