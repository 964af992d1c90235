import { evmChains } from '../chains/catalogue'
import type { Service } from '../context'
import { BASE } from './base'

/** Chains that exist only in the registry, without a local node. */
const furtherChains = [
  { name: 'Sonic Mainnet', chainId: 146, symbol: 'S' },
  { name: 'Berachain', chainId: 80094, symbol: 'BERA' },
  { name: 'Unichain', chainId: 130, symbol: 'ETH' },
]

/** The official chain list, and the registry of chain names. */
export function chainList({ app, origin }: Service) {
  app.get(`${BASE}/chains`, () => ({
    chains: Object.entries(evmChains).map(([key, { id, name, coin }]) => ({
      key,
      name,
      native: coin,
      family: 'EVM',
      chainId: id,
      rpcUrl: `${origin}/chain/evm/${key}`,
    })),
  }))

  app.get('/chain/registry/chains_mini.json', () => [
    ...Object.values(evmChains).map(({ id, name, coin }) => registryEntry(name, id, coin)),
    ...furtherChains.map(({ name, chainId, symbol }) => registryEntry(name, chainId, symbol)),
  ])
}

const registryEntry = (name: string, chainId: number, symbol: string) => ({
  name,
  chainId,
  nativeCurrency: { name: symbol, symbol, decimals: 18 },
})
