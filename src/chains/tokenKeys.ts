/** The address of a chain's own coin in APIs that require a token address. */
export const COIN_ADDRESS = `0x${'e'.repeat(40)}`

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
