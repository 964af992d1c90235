import { SwapAgg, type SwapToken } from '../../api/wallet'
import { isGenuine } from '../../chains/isGenuine'
import type { BalanceRow } from '../../wallet/balances/fetchBalances'
import { holdingRow } from '../../wallet/balances/holdingOf'

/** Stands for a chain's own coin where a contract address is asked for; in any letter case. */
export const NATIVE_PSEUDO = '0xEeeeeEeeeEeEeeEeEeEeeEEEeeeeEeeeeeeeEEeE'
const WRAPPED_SOL = 'So11111111111111111111111111111111111111112'

const COIN_DECIMALS: Record<string, number> = { SOL: 9, TRX: 6 }
export const coinDecimals = (chain: string) => COIN_DECIMALS[chain] ?? 18

export const nativeAddress = (chain: string) => (chain === 'SOL' ? WRAPPED_SOL : NATIVE_PSEUDO)

export const isNative = (token: SwapToken) =>
  token.isNative === true || token.address.toLowerCase() === NATIVE_PSEUDO.toLowerCase()

/** Nothing but a whole number tells what an amount means. */
export const decimalsFrom = (value: unknown): number | undefined => {
  const decimals = value === null || value === '' ? Number.NaN : Number(value)
  return Number.isInteger(decimals) && decimals >= 0 && decimals <= 36 ? decimals : undefined
}

const textOf = (value: unknown) => (typeof value === 'string' && value ? value : undefined)

/** An entry of an outside list, or null when it names no token. */
export function toSwapToken(entry: unknown, chain: string): SwapToken | null {
  const sent = Object(entry) as Record<string, unknown>
  const isCoin = sent.isNative === true
  const symbol = textOf(sent.symbol)
  const address = textOf(sent.address) ?? (isCoin ? nativeAddress(chain) : undefined)
  if (!symbol || !address) return null
  const [name, logo] = [textOf(sent.name), textOf(sent.logo)]
  const verified = isCoin || isGenuine({ chain, symbol, token: address })
  const decimals = decimalsFrom(sent.decimals)
  return { symbol, address, decimals, isNative: isCoin, name, logo, verified }
}

/** What can be swapped on a chain. */
export async function fetchSwapTokens(chain: string): Promise<SwapToken[]> {
  const { tokens } = await SwapAgg.tokens(chain)
  const entries = Array.isArray(tokens) ? tokens : []
  return entries.map((entry) => toSwapToken(entry, chain)).filter((token) => token !== null)
}

/** Wrong decimals would pay a thousand times what was typed: here they are known for certain. */
export type PayableToken = SwapToken & { decimals: number }

/** A token as it can be paid with; null while nobody knows its decimals. */
export function payable(
  token: SwapToken | null | undefined,
  chain: string,
  balances: readonly BalanceRow[],
): PayableToken | null {
  if (!token) return null
  const decimals = token.decimals ?? holdingRow(token, chain, balances)?.tokenDecimals
  return decimals === undefined ? null : { ...token, decimals }
}
