import { dollars } from '../chains/dollars'
import { normalAddress } from '../chains/tokenKeys'
import { isNativeCoin } from './send/rules/amount'

type Token = {
  chain: string
  symbol: string
  token?: string
  /** Where amounts hang on them. */
  decimals?: number
}

/**
 * Whether a token is what it is called, as far as the app knows tokens. The lists that users choose
 * from come from the service, which could call one by the name of another.
 */
export function isGenuine({ chain, symbol, token, decimals }: Token): boolean {
  const name = symbol.toUpperCase().replace('₮', 'T') // some write it "USDt" or "USD₮0"
  if (!token) return isNativeCoin({ chain, symbol: name })
  const known = dollars[chain] ?? []
  const found = known.find(({ address }) => normalAddress(address) === normalAddress(token))
  if (found) return name.startsWith(found.symbol) && [found.decimals, undefined].includes(decimals)
  return known.every((one) => one.symbol !== name)
}
