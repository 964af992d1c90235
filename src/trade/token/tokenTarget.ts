import type { ResolvedToken, TokenMarket, TokenPool } from '../../api/wallet'
import { chainOfNetwork } from '../../chains/catalogue'
import { swapChains } from '../../chains/swapChains'
import type { TokenDetailTarget } from '../../chains/tokenKeys'
import { cleanSym } from '../../social/kit/tokenTexts'

/** What the spot order sheet trades. `contract` is "native" for a chain's own coin. */
export type TradeTarget = {
  chain: string
  contract: string
  symbol: string
  decimals: number | null
}

/** "network:contract" in its two parts; the second is empty when there is none. */
export function keyParts(tokenKey: string | null): [network: string, contract: string] {
  const [network = '', contract = ''] = (tokenKey ?? '').split(/:(.*)/s)
  return [network, contract]
}

/** The market whose figures the page of a perpetual contract shows, or null for other pages. */
export function perpName({ tokenKey, symbol, hint }: TokenDetailTarget): string | null {
  if (tokenKey?.startsWith('perp:')) return tokenKey.slice('perp:'.length) || null
  return hint === 'perp' && symbol ? cleanSym(symbol) : null
}

const liquidity = (pool: TokenPool) => Number(pool.liquidityUsd) || 0

/** The pool with the most money in it; the first of equals. */
export const bestPool = (pools: readonly TokenPool[] = []): TokenPool | undefined =>
  pools.reduce<TokenPool | undefined>(
    (best, pool) => (best && liquidity(best) >= liquidity(pool) ? best : pool),
    undefined,
  )

/** How the app can buy and sell a token, or null when it cannot. */
export function tradeTarget(
  target: TokenDetailTarget,
  resolved: ResolvedToken | null,
  market: TokenMarket | null,
): TradeTarget | null {
  // The page of a contract trades the contract, and is no place to buy the coin behind it.
  if (!resolved || target.hint === 'perp' || target.tokenKey?.startsWith('perp:')) return null
  const [keyNetwork, contract] = keyParts(target.tokenKey)
  const place =
    resolved.kind === 'onchain'
      ? { chain: resolved.chain || keyNetwork, contract: resolved.contract || contract }
      : resolved.kind === 'crypto'
        ? resolved.swap
        : null
  const chain = chainOfNetwork(place?.chain)?.key ?? ''
  if (!place?.contract || !swapChains().includes(chain)) return null
  return {
    chain,
    contract: place.contract,
    symbol: cleanSym(resolved.symbol || target.symbol),
    decimals: market?.token?.decimals ?? null,
  }
}
