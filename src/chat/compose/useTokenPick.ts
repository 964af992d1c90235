import { useRef, useState } from 'react'
import { type TokenLookup, type TokenSearchHit, Tokens } from '../../api/wallet'
import { chainOfNetwork } from '../../chains/catalogue'
import { amountChars, parseAmount } from '../../format/amounts'
import type { BalanceRow } from '../../wallet/balances/fetchBalances'

export type PickedToken = {
  /** In upper case. */
  chain: string
  contract: string
  symbol: string
  decimals?: number
  name?: string
  logo?: string
  /** The minimum holding to join, as a decimal string. Only if the sheet asks for it. */
  min?: string
}

const withoutDollar = (symbol: string) => symbol.trim().replace(/^\$/, '')

/** Reads a token from a response. Services use different field names. */
export function readToken(response: TokenLookup) {
  const token = response.token ?? response.data ?? response
  return {
    symbol: withoutDollar(token.symbol || token.tokenSymbol || token.ticker || ''),
    name: token.name || token.tokenName || undefined,
    logo: token.logo || token.logoUrl || token.image || token.icon || token.imageUrl || undefined,
    decimals: token.decimals == null ? undefined : Number(token.decimals),
  }
}

/** Returns the holdings to choose from, the most valuable first. */
export const pickableHoldings = (balances: readonly BalanceRow[]) =>
  balances
    .filter((row) => row.tokenAddress && row.amount > 0 && row.category !== 'defi')
    .sort((a, b) => (b.usd || 0) - (a.usd || 0))
    .slice(0, 20)

type Details = Pick<PickedToken, 'symbol' | 'name' | 'logo' | 'decimals'>
const NO_DETAILS: Details = { symbol: '' }

/** The state of the token form, and the token as soon as the form is complete. */
export function useTokenPick(withMin: boolean) {
  const [chain, setChain] = useState('BSC')
  const [contract, setContract] = useState('')
  const [details, setDetails] = useState(NO_DETAILS)
  const [min, setMin] = useState('')
  const [lookup, setLookup] = useState<'none' | 'running' | 'done'>('none')
  const latest = useRef(0)

  /** Replaces all fields at once, so that the name of one token never appears beside the address of another. */
  function setToken(nextChain: string, nextContract: string, next = NO_DETAILS) {
    latest.current += 1
    setChain(nextChain)
    setContract(nextContract)
    setDetails(next)
    setLookup(next.symbol ? 'done' : 'none')
  }

  async function resolve(onChain = chain, address = contract.trim()) {
    if (!address) return
    latest.current += 1
    const request = latest.current
    setLookup('running')
    // If the request fails, the user can type the symbol.
    const found = await Tokens.resolve(onChain, address).then(readToken, () => null)
    if (request !== latest.current) return
    if (found) setDetails((current) => ({ ...found, symbol: found.symbol || current.symbol }))
    setLookup('done')
  }

  const minAmount = parseAmount(min)
  const symbol = withoutDollar(details.symbol)
  const isComplete =
    lookup !== 'running' &&
    !!contract.trim() &&
    !!symbol &&
    (!withMin || (minAmount !== null && Number(minAmount) > 0))
  const token: PickedToken | null = isComplete
    ? {
        ...details,
        chain,
        contract: contract.trim(),
        symbol,
        ...(withMin && minAmount && { min: minAmount }),
      }
    : null

  return {
    chain,
    setChain: (next: string) => setToken(next, contract),
    contract,
    setContract: (next: string) => setToken(chain, next),
    details,
    setSymbol: (next: string) => setDetails((current) => ({ ...current, symbol: next })),
    min,
    setMin: (typed: string) => setMin(amountChars(typed)),
    lookup,
    resolve: () => resolve(),
    pickHolding(row: BalanceRow) {
      const { symbol: heldSymbol, logoUrl, tokenDecimals } = row
      const holding = { symbol: withoutDollar(heldSymbol), logo: logoUrl, decimals: tokenDecimals }
      setToken(row.chain.toUpperCase() || 'BSC', row.tokenAddress, holding)
    },
    pickHit({ network, tokenAddress = '', baseSymbol = '', imageUrl }: TokenSearchHit) {
      const found = { symbol: withoutDollar(baseSymbol).toUpperCase(), logo: imageUrl }
      const hitChain = chainOfNetwork(network)?.key ?? network.toUpperCase()
      setToken(hitChain, tokenAddress, found)
      // Search results lack the decimals.
      void resolve(hitChain, tokenAddress)
    },
    /** The next pick starts on the same chain. */
    clear() {
      setToken(chain, '')
      setMin('')
    },
    token,
  }
}
