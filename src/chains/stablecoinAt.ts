import { stablecoins, type Token } from './stablecoins'
import { normalAddress } from './tokenKeys'

/** What the app itself knows of a token: whoever counts one of these in other units is wrong, or lies. */
export function stablecoinAt(address?: string): Token | undefined {
  const wanted = normalAddress(address)
  return Object.values(stablecoins)
    .flat()
    .find((token) => normalAddress(token.address) === wanted)
}
