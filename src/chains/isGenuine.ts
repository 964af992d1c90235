import { chainOfNetwork, dispSym } from './catalogue'
import { stablecoins, USDT_BSC } from './stablecoins'
import { COIN_ADDRESS, normalAddress } from './tokenKeys'

type Token = {
  /** Any name that external services use for the chain. */
  chain: string
  symbol: string
  token?: string
  /** Checked if known. Wrong decimals would change the meaning of amounts. */
  decimals?: number
  /** The service's opinion. Only `false` counts. */
  verified?: boolean
}

/**
 * Contracts that stand for a chain's own coin, also wrapped. Other tokens can't use its name, and it can't
 * use theirs.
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

/** Letters of alphabets that can imitate Latin ones. East Asian scripts can't. */
const LOOKALIKE =
  /(?![A-Z\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hangul}])\p{L}/u

/** The symbol of USDT in its contract on BNB Chain, and on price sites. */
const BSC_USDT = 'BSCUSD'

/** Normalizes spellings such as "USDt" and "USD₮0". */
export const plainName = (symbol: string) =>
  dispSym(symbol)
    .normalize('NFKD')
    .toUpperCase()
    .replace('₮', 'T')
    .replace(/[^\p{L}\p{N}]/gu, '')

/**
 * Detects tokens that imitate a well-known one. Token lists come from the service, which could give a token
 * the name of another.
 */
export function isGenuine({ chain, symbol, token, decimals, verified }: Token): boolean {
  if (verified === false) return false
  const name = plainName(symbol)
  const { key = '', native } = chainOfNetwork(chain) ?? {}
  const coin = native && plainName(native)
  // Under the name of a cheap token, users would give away the chain's coin.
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
