import type { TokenSearchHit } from '../../../api/wallet'

/** What a price alert watches. */
export type AlertToken = {
  tokenKey: string
  symbol?: string
  /** When it was chosen. */
  priceUsd?: number
}

/** The search's names of networks that alerts call otherwise. */
const NETWORKS: Record<string, string | undefined> = { solana: 'sol', polygon_pos: 'polygon' }

/** Alerts know every address in lower case, whatever the chain. */
export function alertTokenOf(hit: TokenSearchHit): AlertToken {
  const { network, tokenAddress = '', baseSymbol = '', priceUsd } = hit
  const name = network.toLowerCase()
  return {
    tokenKey: `${NETWORKS[name] ?? name}:${tokenAddress.toLowerCase()}`,
    symbol: baseSymbol.toUpperCase(),
    priceUsd,
  }
}
