import type { SwapToken } from '../../api/wallet'
import { normalAddress } from '../../chains/tokenKeys'
import { compareAmounts } from '../../format/amounts'
import type { BalanceRow } from '../../wallet/balances/fetchBalances'
import { holdingOf } from '../../wallet/balances/holdingOf'

/** What to look for in a chain's list once it is there. */
type Wish = { symbol: string; tokenAddress?: string }

/** One half of a swap. Without a token it waits for the list of its chain. */
export type Side<Token = SwapToken> = { chain: string; token: Token | null; wish?: Wish }

type List = readonly SwapToken[]

export const sameToken = (a: Side, b: Side): boolean =>
  a.chain === b.chain &&
  !!a.token &&
  !!b.token &&
  a.token.address.toLowerCase() === b.token.address.toLowerCase()

/** The holding that is worth most, lending positions aside. */
export function bestHolding(balances: readonly BalanceRow[], chains: readonly string[]) {
  return balances
    .filter(({ chain, category }) => category !== 'defi' && chains.includes(chain))
    .reduce<BalanceRow | null>((best, row) => (row.usd > (best?.usd ?? 0) ? row : best), null)
}

function findWished<Token extends SwapToken>(
  list: readonly Token[],
  { symbol, tokenAddress }: Wish,
): Token | undefined {
  const address = normalAddress(tokenAddress)
  return (
    list.find((token) => address && normalAddress(token.address) === address) ??
    list.find((token) => token.symbol === symbol) ??
    list.find((token) => token.symbol.toUpperCase() === symbol.toUpperCase())
  )
}

/** What to pay with: the wished token, else the largest holding, else the chain's own coin. */
export function defaultPay<Token extends SwapToken>(
  list: readonly Token[],
  { chain, wish }: Side,
  balances: readonly BalanceRow[],
): Token | null {
  const wished = wish && findWished(list, wish)
  if (wished) return wished
  const held = (token: Token) => holdingOf(token, chain, balances)
  const [richest] = [...list].sort((a, b) => compareAmounts(held(b), held(a)))
  if (richest && compareAmounts(held(richest), '0') > 0) return richest
  return list.find((token) => token.isNative) ?? list[0] ?? null
}

const called = (list: List, symbol: string) => list.find((token) => token.symbol === symbol)

const withoutToken = (list: List, chain: string, other: Side) =>
  list.filter((token) => !sameToken({ chain, token }, other))

/** What to buy: the wished token, else a dollar coin, unless that is what is paid with. */
export function defaultReceive(list: List, { chain, wish }: Side, pay: Side): SwapToken | null {
  const wished = wish && findWished(list, wish)
  if (wished) return wished
  const choice = called(list, 'USDC') ?? called(list, 'USDT') ?? list[1] ?? list[0] ?? null
  if (!sameToken({ chain, token: choice }, pay)) return choice
  return withoutToken(list, chain, pay)[0] ?? choice
}

/** What to buy instead when both sides have come to the same token. */
export function otherReceive(list: List, chain: string, pay: Side): SwapToken | null {
  const others = withoutToken(list, chain, pay)
  return called(others, 'USDC') ?? called(others, 'USDT') ?? others[0] ?? null
}
