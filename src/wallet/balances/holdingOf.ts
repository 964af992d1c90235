import { normalAddress } from '../../chains/tokenKeys'
import type { BalanceRow } from './fetchBalances'

type Token = { address: string; isNative?: boolean }

/** Finds a token by its address, because anybody can create a token named "USDC". */
export function holdingRow(
  token: Token,
  chain: string,
  balances: readonly BalanceRow[],
): BalanceRow | undefined {
  const address = token.isNative ? '' : normalAddress(token.address)
  return balances.find(
    (row) =>
      row.chain === chain &&
      row.category === 'token' &&
      normalAddress(row.tokenAddress) === address,
  )
}

/** Returns the balance as decimal text. */
export const holdingOf = (token: Token, chain: string, balances: readonly BalanceRow[]): string =>
  holdingRow(token, chain, balances)?.amountText ?? '0'
