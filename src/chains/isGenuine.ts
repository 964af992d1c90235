import { chainOfNetwork, dispSym } from './catalogue'
import { stablecoins, USDT_BSC } from './stablecoins'
import { COIN_ADDRESS, normalAddress } from './tokenKeys'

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

/**
 * Where chains and lists have a chain's own coin, and where it is wrapped. No other may go by its name,
 * nor it by another's.
 */
const COINS = new Set([
  COIN_ADDRESS,
  `0x${'0'.repeat(40)}`,
  `0x${'1010'.padStart(40, '0')}`, // Polygon
  `0x${'800a'.padStart(40, '0')}`, // zkSync
  '0x471ece3750da237f93b8e339c536989b8978a438', // Celo
  '0xc02aaa39b223fe8d0a0e5c4f27ead9083c756cc2', // Ethereum
  '0x82af49447d8a07e3bd95bd0d56f35241523fbab1', // Arbitrum
  '0x4200000000000000000000000000000000000006', // Base, Optimism and their like
  '0xbb4cdb9cbd36b01bd1cbaebf2de08d9173bc095c', // BNB Chain
  '0xb31f66aa3c1e785363f0875a1b74e27b85fd66c7', // Avalanche
  'So11111111111111111111111111111111111111112',
  '0x2::sui::SUI',
])

/** Many alphabets have letters that look like Latin ones. East Asian names are taken for no others. */
const LOOKALIKE =
  /(?![A-Z\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hangul}])\p{L}/u

/** What its contract calls the USDT of BNB Chain. Price sites have it by that name. */
const BSC_USDT = 'BSCUSD'

/** Its letters and digits, however they are written; some write "USDt" or "USD₮0". */
export const plainName = (symbol: string) =>
  dispSym(symbol)
    .normalize('NFKD')
    .toUpperCase()
    .replace('₮', 'T')
    .replace(/[^\p{L}\p{N}]/gu, '')

/**
 * Whether a token is what it is called, as far as the app knows tokens. The lists that users choose
 * from come from the service, which could call one by the name of another.
 */
export function isGenuine({ chain, symbol, token, decimals, verified }: Token): boolean {
  if (verified === false) return false
  const name = plainName(symbol)
  const { key = '', native } = chainOfNetwork(chain) ?? {}
  const coin = native && plainName(native)
  // A cheap token's name on the coin itself would have its owner pay in that.
  const isOwn = !token || COINS.has(normalAddress(token))
  if (isOwn || name === coin) return isOwn && [coin, `W${coin}`].includes(name)
  if (LOOKALIKE.test(name)) return false
  const known = stablecoins[key] ?? []
  const found = known.find(({ address }) => normalAddress(address) === normalAddress(token))
  if (found) {
    const isCalledSo =
      name.startsWith(found.symbol) || (name === BSC_USDT && found.address === USDT_BSC)
    return isCalledSo && [found.decimals, undefined].includes(decimals)
  }
  return known.every((one) => one.symbol !== name)
}
