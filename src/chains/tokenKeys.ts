/** The address of a chain's own coin in APIs that require a token address. */
export const COIN_ADDRESS = `0x${'e'.repeat(40)}`

/**
 * Contracts that stand for a chain's own coin, also wrapped. Other tokens can't use its name, and it can't
 * use theirs.
 */
export const COIN_CONTRACTS = new Set([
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

/** Parameters of the token detail screen. */
export type TokenDetailTarget = {
  /** "NETWORK:CONTRACT", or "perp:" and the name of a market. */
  tokenKey: string | null
  symbol: string | null
  chain: string | null
  hint: string | null
}

/** Other names that external services use for networks. */
const NETWORKS = new Map([
  ['bnb', 'bsc'],
  ['bep20', 'bsc'],
  ['ethereum', 'eth'],
  ['erc20', 'eth'],
  ['sol', 'solana'],
  ['arb', 'arbitrum'],
  ['matic', 'polygon'],
  ['polygon_pos', 'polygon'],
  ['op', 'optimism'],
  ['avax', 'avalanche'],
  ['tron', 'trx'],
])

/** Returns the network's name in a token key for any name of the chain. */
export function tokenNetOf(alias?: string | null): string {
  const name = alias?.trim().toLowerCase() ?? ''
  return NETWORKS.get(name) ?? name
}

/** Makes addresses comparable: hexadecimal digits become lower case, also in the coin types of Sui. */
export const normalAddress = (address?: string | null): string =>
  (address?.trim() ?? '').replace(/^0x[0-9a-f]+/i, (digits) => digits.toLowerCase())

export function tokenKeyOf(alias?: string | null, contract?: string | null): string | null {
  const network = tokenNetOf(alias)
  const address = normalAddress(contract)
  return network && address ? `${network}:${address}` : null
}

/** Returns null if the token can't be identified. Callers then show no link. */
export function tokenDetailTarget(
  tokenKey?: string | null,
  symbol?: string | null,
  options: { chain?: string | null; hint?: string | null } = {},
): TokenDetailTarget | null {
  const target = {
    tokenKey: tokenKey ?? null,
    symbol: symbol?.trim() || null,
    chain: options.chain ?? null,
    hint: options.hint ?? null,
  }
  const isKey = (tokenKey?.indexOf(':') ?? -1) > 0
  return isKey || target.symbol ? target : null
}
