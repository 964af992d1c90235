import { chainMoney } from '../../chains/catalogue'

/** What others call the chains; each first name is the one that answers use. */
const NAMES: Record<string, string[]> = {
  SOL: ['solana'],
  POLYGON: ['polygon_pos', 'matic'],
  AVALANCHE: ['avax'],
  TRX: ['tron'],
}

export const networkOf = (chain: string) => NAMES[chain]?.[0] ?? chain.toLowerCase()

/** The local chain that a name stands for, if there is one. */
export function chainOf(name: string | undefined): string | undefined {
  const asked = name?.toLowerCase() ?? ''
  return Object.keys(chainMoney).find(
    (chain) => chain.toLowerCase() === asked || NAMES[chain]?.includes(asked),
  )
}
