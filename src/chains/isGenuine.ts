import { chainOfNetwork, dispSym } from './catalogue'
import { stablecoins, USDT_BSC } from './stablecoins'
import { COIN_CONTRACTS, normalAddress } from './tokenKeys'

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
 * Detects token spoofing, the imitation of a well-known token. Token lists come from the service, which could give a token
 * the name of another.
 */
export function isGenuine({ chain, symbol, token, decimals, verified }: Token): boolean {
  if (verified === false) return false
  const name = plainName(symbol)
  const { key = '', native } = chainOfNetwork(chain) ?? {}
  const coin = native && plainName(native)
  // Under the name of a cheap token, users would give away the chain's coin.
  const isNativeCoin = !token || COIN_CONTRACTS.has(normalAddress(token))
  if (isNativeCoin || name === coin) return isNativeCoin && [coin, `W${coin}`].includes(name)
  if (LOOKALIKE.test(name)) return false
  const known = stablecoins[key] ?? []
  const knownToken = known.find(({ address }) => normalAddress(address) === normalAddress(token))
  if (knownToken) {
    const hasExpectedName =
      name.startsWith(knownToken.symbol) || (name === BSC_USDT && knownToken.address === USDT_BSC)
    return hasExpectedName && [knownToken.decimals, undefined].includes(decimals)
  }
  return known.every((knownToken) => knownToken.symbol !== name)
}
