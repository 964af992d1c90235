import { dollarTokens, type Token } from './dollars'
import { normalAddress } from './tokenKeys'

/** What the app itself knows of a token: whoever counts one of these in other units is wrong, or lies. */
export function dollarAt(address?: string): Token | undefined {
  const wanted = normalAddress(address)
  return Object.values(dollarTokens)
    .flat()
    .find((token) => normalAddress(token.address) === wanted)
}
