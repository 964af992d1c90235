import type { ListedToken } from '../../api/wallet'
import { dispSym } from '../../chains/catalogue'
import { isGenuine } from '../../chains/isGenuine'
import { normalAddress } from '../../chains/tokenKeys'
import type { BalanceRow } from '../balances/fetchBalances'

/** One token of the picker. */
export type PickerToken = {
  symbol: string
  chain: string
  /** Empty for the native coin. */
  tokenAddress: string
  /** The service's value; missing for some tokens. */
  decimals?: number
  /** Whole units; 0 for a token that the wallet does not hold. */
  balance: number
  balanceUsd: number
  logoUrl?: string
  /** False if the token only has the symbol of a known one. */
  verified: boolean
}

/** Every network. */
export const ALL = 'ALL'

const choiceKey = ({ chain, tokenAddress }: Pick<PickerToken, 'chain' | 'tokenAddress'>) =>
  `${chain}:${normalAddress(tokenAddress)}`

/**
 * Returns the wallet's tokens and then the listed ones, by value. A listed token is only left out
 * if the wallet holds the same contract, because a fake token must not hide the genuine one.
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

/** Filters by network, and by symbol or contract. */
export function matchingChoices(
  choices: readonly PickerToken[],
  network: string,
  search: string,
): PickerToken[] {
  const query = search.trim().toLowerCase()
  return choices.filter(
    ({ chain, symbol, tokenAddress }) =>
      (network === ALL || chain === network) &&
      `${symbol} ${dispSym(symbol)} ${tokenAddress}`.toLowerCase().includes(query),
  )
}
