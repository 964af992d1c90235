import type { TokenLookup } from '../../api/wallet'

/** What the user can check and correct before the token is added. */
export type TokenDetails = {
  symbol: string
  decimals: string
  name: string
  logo: string
  /** Anybody can call a token USDT. */
  verified: boolean
}

const USUAL_DECIMALS = 18

export const unknownToken: TokenDetails = {
  symbol: '',
  decimals: String(USUAL_DECIMALS),
  name: '',
  logo: '',
  verified: false,
}

export function readFacts(answer: TokenLookup): TokenDetails {
  const { symbol, name, decimals, imageUrl, logo_url, verified } =
    answer.token ?? answer.data ?? answer
  return {
    symbol: symbol || unknownToken.symbol,
    decimals: String(decimals ?? USUAL_DECIMALS),
    name: name || '',
    logo: imageUrl || logo_url || '',
    verified: !!symbol && verified !== false,
  }
}

/** Some tokens have 0 decimals; an empty field means the usual number. */
export function typedDecimals(text: string): number {
  const typed = text.trim()
  return typed && Number.isFinite(Number(typed)) ? Number(typed) : USUAL_DECIMALS
}
