import { stablecoins, type Token } from './stablecoins'
import { normalAddress } from './tokenKeys'

/** Finds a stablecoin by its address. Use its decimals rather than those from a node or the service. */
export function stablecoinAt(address?: string): Token | undefined {
  const normalized = normalAddress(address)
  return Object.values(stablecoins)
    .flat()
    .find((token) => normalAddress(token.address) === normalized)
}
