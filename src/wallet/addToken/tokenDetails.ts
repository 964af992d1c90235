import type { TokenLookup } from '../../api/wallet'

/** Token details that the user can correct before adding it. */
export type TokenDetails = {
  symbol: string
  decimals: string
  name: string
  logo: string
  /** False for unknown contracts: anybody can create a token named USDT. */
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

/** Parses the decimals. An empty field means the default, "0" is valid. */
export function typedDecimals(text: string): number {
  const typed = text.trim()
  return typed && Number.isFinite(Number(typed)) ? Number(typed) : USUAL_DECIMALS
}
