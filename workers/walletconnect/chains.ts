/** The EVM chains a DApp can ask for: their number there, our key and the name to show. */
const CHAINS: [id: number, key: string, name: string][] = [
  [1, 'ETH', 'Ethereum'],
  [56, 'BSC', 'BNB Chain'],
  [8453, 'BASE', 'Base'],
  [137, 'POLYGON', 'Polygon'],
  [42161, 'ARBITRUM', 'Arbitrum'],
  [10, 'OPTIMISM', 'Optimism'],
  [43114, 'AVALANCHE', 'Avalanche'],
  [324, 'ZKSYNC', 'zkSync'],
  [59144, 'LINEA', 'Linea'],
  [534352, 'SCROLL', 'Scroll'],
  [81457, 'BLAST', 'Blast'],
  [5000, 'MANTLE', 'Mantle'],
  [250, 'FANTOM', 'Fantom'],
  [42220, 'CELO', 'Celo'],
  [100, 'GNOSIS', 'Gnosis'],
]

export const chainIds = CHAINS.map(([id]) => id)

/** `id` as in "eip155:1". */
export function chainOf(id: string): { key: string; name: string } {
  const chain = CHAINS.find(([known]) => `eip155:${known}` === id)
  if (!chain) throw new Error('不支持该网络')
  return { key: chain[1], name: chain[2] }
}
