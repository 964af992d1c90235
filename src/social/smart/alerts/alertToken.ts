import type { TokenSearchHit } from '../../../api/wallet'

/** The token or market of a price alert. */
export type AlertToken = {
  tokenKey: string
  symbol?: string
  /** The price when the token was selected. */
  priceUsd?: number
}

/** Networks that have different names in the search and in alerts. */
const NETWORKS: Record<string, string | undefined> = { solana: 'sol', polygon_pos: 'polygon' }

/** Alerts use lower-case addresses on every chain. */
export function alertTokenOf(hit: TokenSearchHit): AlertToken {
  const { network, tokenAddress = '', baseSymbol = '', priceUsd } = hit
  const name = network.toLowerCase()
  return {
    tokenKey: `${NETWORKS[name] ?? name}:${tokenAddress.toLowerCase()}`,
    symbol: baseSymbol.toUpperCase(),
    priceUsd,
  }
}
