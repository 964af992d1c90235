import type { SwapToken } from '../../api/wallet'
import { normalAddress } from '../../chains/tokenKeys'
import { compareAmounts } from '../../format/amounts'
import type { BalanceRow } from '../../wallet/balances/fetchBalances'
import { holdingOf } from '../../wallet/balances/holdingOf'

/** The token to select once the chain's list has loaded. */
type RequestedToken = { symbol: string; tokenAddress?: string }

/** One side of a swap. The token is null until the chain's list has loaded. */
export type Side<Token = SwapToken> = {
  chain: string
  token: Token | null
  requested?: RequestedToken
}

type List = readonly SwapToken[]

export const sameToken = (a: Side, b: Side): boolean =>
  a.chain === b.chain &&
  !!a.token &&
  !!b.token &&
  a.token.address.toLowerCase() === b.token.address.toLowerCase()

/** Returns the most valuable holding, without lending positions. */
export function bestHolding(balances: readonly BalanceRow[], chains: readonly string[]) {
  return balances
    .filter(({ chain, category }) => category !== 'defi' && chains.includes(chain))
    .reduce<BalanceRow | null>((best, row) => (row.usd > (best?.usd ?? 0) ? row : best), null)
}

function findRequested<Token extends SwapToken>(
  list: readonly Token[],
  { symbol, tokenAddress }: RequestedToken,
): Token | undefined {
  const address = normalAddress(tokenAddress)
  return (
    list.find((token) => address && normalAddress(token.address) === address) ??
    list.find((token) => token.symbol === symbol) ??
    list.find((token) => token.symbol.toUpperCase() === symbol.toUpperCase())
  )
}

/** Chooses the token to pay with: the requested one, the largest holding, or the chain's own coin. */
export function defaultPay<Token extends SwapToken>(
  list: readonly Token[],
  { chain, requested }: Side,
  balances: readonly BalanceRow[],
): Token | null {
  const found = requested && findRequested(list, requested)
  if (found) return found
  const holding = (token: Token) => holdingOf(token, chain, balances)
  const [richest] = [...list].sort((a, b) => compareAmounts(holding(b), holding(a)))
  if (richest && compareAmounts(holding(richest), '0') > 0) return richest
  return list.find((token) => token.isNative) ?? list[0] ?? null
}

const called = (list: List, symbol: string) => list.find((token) => token.symbol === symbol)

const withoutToken = (list: List, chain: string, other: Side) =>
  list.filter((token) => !sameToken({ chain, token }, other))

/** Chooses the token to buy: the requested one, or a stablecoin that isn't the paid token. */
export function defaultReceive(
  list: List,
  { chain, requested }: Side,
  pay: Side,
): SwapToken | null {
  const found = requested && findRequested(list, requested)
  if (found) return found
  const choice = called(list, 'USDC') ?? called(list, 'USDT') ?? list[1] ?? list[0] ?? null
  if (!sameToken({ chain, token: choice }, pay)) return choice
  return withoutToken(list, chain, pay)[0] ?? choice
}

/** Chooses another token to buy if both sides have the same one. */
export function otherReceive(list: List, chain: string, pay: Side): SwapToken | null {
  const others = withoutToken(list, chain, pay)
  return called(others, 'USDC') ?? called(others, 'USDT') ?? others[0] ?? null
}
