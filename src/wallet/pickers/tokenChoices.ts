import type { ListedToken } from '../../api/wallet'
import { isGenuine } from '../../chains/isGenuine'
import { normalAddress } from '../../chains/tokenKeys'
import type { BalanceRow } from '../balances/fetchBalances'

/** One entry of the token picker, and what it hands back. */
export type PickerToken = {
  symbol: string
  chain: string
  /** Empty for the native coin. */
  tokenAddress: string
  /** As the service names them; unknown for some tokens. */
  decimals?: number
  /** Whole units; 0 for a token that the wallet does not hold. */
  balance: number
  balanceUsd: number
  logoUrl?: string
  /** False for a contract that only calls itself like a known token. */
  verified: boolean
}

/** Every network. */
export const ALL = 'ALL'

const choiceKey = ({ chain, tokenAddress }: Pick<PickerToken, 'chain' | 'tokenAddress'>) =>
  `${chain}:${normalAddress(tokenAddress)}`

/**
 * The wallet's tokens and, after them, those the service lists, the most valuable first. A listed
 * token is left out only when the wallet holds that very contract: a false token with a known name
 * must not hide the true one.
 */
export function tokenChoices(
  balances: readonly BalanceRow[],
  listed: readonly ListedToken[],
): PickerToken[] {
  const choices: PickerToken[] = balances
    .filter(({ amount, category }) => amount > 0 && category !== 'defi')
    .map((row) => ({
      symbol: row.symbol,
      chain: row.chain,
      tokenAddress: row.tokenAddress,
      decimals: row.tokenDecimals,
      balance: row.amount,
      balanceUsd: Number.isFinite(row.usd) ? row.usd : 0,
      logoUrl: row.logoUrl,
      verified: row.verified,
    }))
  const known = new Set(choices.map(choiceKey))
  for (const token of listed) {
    const { chain = '', symbol, address, decimals, logoUrl, logo_url, verified } = token
    const tokenAddress = !address || address === 'NATIVE' ? '' : address
    const choice = { symbol, chain, tokenAddress, decimals, logoUrl: logoUrl ?? logo_url }
    if (known.has(choiceKey(choice))) continue
    known.add(choiceKey(choice))
    const isKnown = isGenuine({ chain, symbol, token: tokenAddress, verified })
    choices.push({ ...choice, balance: 0, balanceUsd: 0, verified: isKnown })
  }
  return choices.sort(
    (left, right) =>
      right.balanceUsd - left.balanceUsd || Number(right.verified) - Number(left.verified),
  )
}

/** The search looks into symbols and contracts. */
export function matchingChoices(
  choices: readonly PickerToken[],
  network: string,
  search: string,
): PickerToken[] {
  const query = search.trim().toLowerCase()
  return choices.filter(
    ({ chain, symbol, tokenAddress }) =>
      (network === ALL || chain === network) &&
      (symbol.toLowerCase().includes(query) || tokenAddress.toLowerCase().includes(query)),
  )
}
