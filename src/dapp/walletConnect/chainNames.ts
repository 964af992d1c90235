/** What an EVM chain that a DApp asks for by its number is called. */
export const chainNames: Record<string, string | undefined> = {
  1: 'Ethereum',
  56: 'BNB Chain',
  8453: 'Base',
  137: 'Polygon',
  42161: 'Arbitrum',
  10: 'Optimism',
  43114: 'Avalanche',
  324: 'zkSync',
  59144: 'Linea',
  534352: 'Scroll',
  81457: 'Blast',
  5000: 'Mantle',
  250: 'Fantom',
  42220: 'Celo',
  100: 'Gnosis',
}
