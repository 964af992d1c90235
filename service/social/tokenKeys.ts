/*
 * Resolves text keys to a listed coin or market and returns them in one uniform spelling, so that
 * different spellings of a key lead to the same result.
 */
import { markets } from '../trade/exchange/markets'
import { chainOf, networkOf } from '../trade/token/networks'
import { type Coin, coinBySymbol } from '../wallet/coins'
import { findToken, listedTokens } from '../wallet/tokens'

export type KnownKey = { key: string; symbol: string; coin: Coin }

/** Returns the token or market of a key such as "bsc:0x…", "bsc:native" or "perp:BTC". Ignores the case. */
export function findKey(key: string): KnownKey | null {
  // Splits at the first colon only, since the group captures the whole rest: "perp:BTC" gives
  // "perp" and "BTC". Without a colon, contract is empty.
  const [network = '', contract = ''] = key.trim().split(/:(.*)/)
  if (network.toLowerCase() === 'perp') {
    const market = markets.find(({ symbol }) => symbol === contract.toUpperCase())
    return market
      ? { key: `perp:${market.symbol}`, symbol: market.symbol, coin: market.coin }
      : null
  }
  const chain = chainOf(network)
  if (!chain || !contract) return null
  const token =
    findToken(chain, contract) ??
    listedTokens.find(
      (candidate) =>
        candidate.chain === chain && candidate.address.toLowerCase() === contract.toLowerCase(),
    )
  const coin = token && coinBySymbol(token.symbol)
  if (!token || !coin?.usd) return null
  // Uses the spelling from the token list instead of the caller's.
  const place = token.address === 'NATIVE' ? 'native' : token.address
  return { key: `${networkOf(chain)}:${place}`, symbol: coin.symbol, coin }
}
