import { CHAINS, getChain } from '../../chains/catalogue'

/** Pages learn these ids even when the service lists a chain without one. */
const EVM_CHAIN_IDS: Readonly<Record<string, number>> = {
  ETH: 1,
  ARBITRUM: 42161,
  BASE: 8453,
  OPTIMISM: 10,
  POLYGON: 137,
  BSC: 56,
  AVALANCHE: 43114,
  ZKSYNC: 324,
  LINEA: 59144,
  SCROLL: 534352,
  BLAST: 81457,
}

export function chainIdOf(key: string): number {
  return EVM_CHAIN_IDS[key] ?? getChain(key)?.chainId ?? 1
}

export function keyOfChainId(id: number): string | undefined {
  return (
    Object.keys(EVM_CHAIN_IDS).find((key) => EVM_CHAIN_IDS[key] === id) ??
    CHAINS.find((chain) => chain.family === 'EVM' && chain.chainId === id)?.key
  )
}

/** The networks that pages can be switched to. */
export function pageChains(): string[] {
  const named = Object.keys(EVM_CHAIN_IDS)
  const further = CHAINS.filter(
    ({ key, family, chainId }) => family === 'EVM' && chainId && !named.includes(key),
  )
  return [...named, ...further.map(({ key }) => key)]
}
