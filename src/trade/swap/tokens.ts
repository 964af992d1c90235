import { SwapAgg, type SwapToken } from '../../api/wallet'
import { isGenuine } from '../../chains/isGenuine'
import type { BalanceRow } from '../../wallet/balances/fetchBalances'
import { holdingRow } from '../../wallet/balances/holdingOf'

/** Represents a chain's own coin where a contract address is required. Compare it without case. */
export const NATIVE_PSEUDO = '0xEeeeeEeeeEeEeeEeEeEeeEEEeeeeEeeeeeeeEEeE'
const WRAPPED_SOL = 'So11111111111111111111111111111111111111112'

const COIN_DECIMALS: Record<string, number> = { SOL: 9, TRX: 6 }
export const coinDecimals = (chain: string) => COIN_DECIMALS[chain] ?? 18

export const nativeAddress = (chain: string) => (chain === 'SOL' ? WRAPPED_SOL : NATIVE_PSEUDO)

export const isNative = (token: SwapToken) =>
  token.isNative === true || token.address.toLowerCase() === NATIVE_PSEUDO.toLowerCase()

/** Reads a number of decimals, or returns undefined if it isn't valid. */
export const decimalsFrom = (value: unknown): number | undefined => {
  const decimals = value === null || value === '' ? Number.NaN : Number(value)
  return Number.isInteger(decimals) && decimals >= 0 && decimals <= 36 ? decimals : undefined
}

const textOf = (value: unknown) => (typeof value === 'string' && value ? value : undefined)

/** Reads an entry of the service's token list, or returns null if it is invalid. */
export function toSwapToken(entry: unknown, chain: string): SwapToken | null {
  const raw = Object(entry) as Record<string, unknown>
  const isCoin = raw.isNative === true
  const symbol = textOf(raw.symbol)
  const address = textOf(raw.address) ?? (isCoin ? nativeAddress(chain) : undefined)
  if (!symbol || !address) return null
  const [name, logo] = [textOf(raw.name), textOf(raw.logo)]
  const verified = isCoin || isGenuine({ chain, symbol, token: address })
  const decimals = decimalsFrom(raw.decimals)
  return { symbol, address, decimals, isNative: isCoin, name, logo, verified }
}

/** Loads the tokens that can be swapped on a chain. */
export async function fetchSwapTokens(chain: string): Promise<SwapToken[]> {
  const { tokens } = await SwapAgg.tokens(chain)
  const entries = Array.isArray(tokens) ? tokens : []
  return entries.map((entry) => toSwapToken(entry, chain)).filter((token) => token !== null)
}

/** A token with known decimals. With wrong ones, the user could pay a thousand times the typed amount. */
export type PayableToken = SwapToken & { decimals: number }

/** Returns the token with its decimals, or null if they are unknown. */
export function payable(
  token: SwapToken | null | undefined,
  chain: string,
  balances: readonly BalanceRow[],
): PayableToken | null {
  if (!token) return null
  const decimals = token.decimals ?? holdingRow(token, chain, balances)?.tokenDecimals
  return decimals === undefined ? null : { ...token, decimals }
}
