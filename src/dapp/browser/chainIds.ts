import { CHAINS, getChain } from '../../chains/catalogue'

/** Zero for a chain without a number: no page takes that for another network. */
export const chainIdOf = (key: string): number => getChain(key)?.chainId ?? 0

/** The networks that pages can be switched to. */
export const pageChains = (): string[] =>
  CHAINS.filter(({ family, chainId }) => family === 'EVM' && chainId).map(({ key }) => key)

export const keyOfChainId = (id: number): string | undefined =>
  pageChains().find((key) => chainIdOf(key) === id)
