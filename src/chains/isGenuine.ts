import { chainOfNetwork, dispSym } from './catalogue'
import { dollars } from './dollars'
import { normalAddress } from './tokenKeys'

type Token = {
  /** By any name that services have for it. */
  chain: string
  symbol: string
  token?: string
  /** Where amounts hang on them. */
  decimals?: number
  /** The service's own word, of which only a no counts. */
  verified?: boolean
}

/** Where chains and lists have a contract for a chain's own coin. No other may go by its name. */
const COINS = new Set([
  '0xeeeeeeeeeeeeeeeeeeeeeeeeeeeeeeeeeeeeeeee',
  `0x${'0'.repeat(40)}`,
  `0x${'1010'.padStart(40, '0')}`, // Polygon
  `0x${'800a'.padStart(40, '0')}`, // zkSync
  '0x471ece3750da237f93b8e339c536989b8978a438', // Celo
  'So11111111111111111111111111111111111111112',
  '0x2::sui::SUI',
])

/** Alphabets with letters that look like Latin ones. */
const LOOKALIKE = /[\p{Script=Cyrillic}\p{Script=Greek}\p{Script=Armenian}\p{Script=Cherokee}]/u

/** In plain letters, however they are written; some write "USDt" or "USD₮0". */
const plainName = (symbol: string) =>
  dispSym(symbol).normalize('NFKD').replace(/\p{M}/gu, '').toUpperCase().replace('₮', 'T')

/**
 * Whether a token is what it is called, as far as the app knows tokens. The lists that users choose
 * from come from the service, which could call one by the name of another.
 */
export function isGenuine({ chain, symbol, token, decimals, verified }: Token): boolean {
  if (verified === false) return false
  const name = plainName(symbol)
  const { key = '', native = '-' } = chainOfNetwork(chain) ?? {}
  const isCoin = name === plainName(native)
  if (!token || isCoin) return isCoin && (!token || COINS.has(normalAddress(token)))
  if (LOOKALIKE.test(name)) return false
  const known = dollars[key] ?? []
  const found = known.find(({ address }) => normalAddress(address) === normalAddress(token))
  if (found) return name.startsWith(found.symbol) && [found.decimals, undefined].includes(decimals)
  return known.every((one) => one.symbol !== name)
}
