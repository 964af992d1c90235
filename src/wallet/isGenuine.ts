import { evmTokens } from '../chains/evmTokens'
import { normalAddress } from '../chains/tokenKeys'
import { isNativeCoin } from './send/rules/amount'

type Token = { chain: string; symbol: string; token?: string; decimals?: number }

/** The dollars of the larger chains. */
const dollars: typeof evmTokens = {
  ...evmTokens,
  TRX: [{ symbol: 'USDT', address: 'TR7NHqjeKQxGTCi8q8ZY4pL8otSzgjLj6t', decimals: 6 }],
  SOL: [
    { symbol: 'USDT', address: 'Es9vMFrzaCERmJfrF4H2FYD4KCoNkY11McCe8BenwNYB', decimals: 6 },
    { symbol: 'USDC', address: 'EPjFWdd5AufqSSqeM2qN1xzybapC8G4wEGGkZwyTDt1v', decimals: 6 },
  ],
}

/**
 * Whether a token is what it is called, as far as the app knows tokens. The lists that users choose
 * from come from the service, which could call one by the name of another.
 */
export function isGenuine({ chain, symbol, token, decimals }: Token): boolean {
  if (!token) return isNativeCoin({ chain, symbol })
  const name = symbol.toUpperCase().replace('₮', 'T') // some write it "USDt" or "USD₮0"
  const known = dollars[chain] ?? []
  const found = known.find(({ address }) => normalAddress(address) === normalAddress(token))
  if (found) return name.startsWith(found.symbol) && decimals === found.decimals
  return known.every((one) => one.symbol !== name)
}
