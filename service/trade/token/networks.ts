import { chainMoney } from '../../chains/catalogue'

/** Names of the chains at other services. Responses use the first one. */
const NAMES: Record<string, string[]> = {
  SOL: ['solana'],
  POLYGON: ['polygon_pos', 'matic'],
  AVALANCHE: ['avax'],
  TRX: ['tron'],
}

export const networkOf = (chain: string) => NAMES[chain]?.[0] ?? chain.toLowerCase()

/** Returns the chain for a name, or undefined. */
export function chainOf(name: string | undefined): string | undefined {
  const wanted = name?.toLowerCase() ?? ''
  return Object.keys(chainMoney).find(
    (chain) => chain.toLowerCase() === wanted || NAMES[chain]?.includes(wanted),
  )
}
