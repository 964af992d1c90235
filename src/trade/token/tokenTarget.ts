import type { ResolvedToken, TokenMarket, TokenPool } from '../../api/wallet'
import { chainOfNetwork } from '../../chains/catalogue'
import { swapChains } from '../../chains/swapChains'
import type { TokenDetailTarget } from '../../chains/tokenKeys'
import { cleanSym } from '../../social/kit/tokenTexts'

/** The token that the spot order sheet trades. `contract` is "native" for a chain's own coin. */
export type TradeTarget = {
  chain: string
  contract: string
  symbol: string
  decimals: number | null
}

/** Splits "network:contract". The contract is empty if it is missing. */
export function keyParts(tokenKey: string | null): [network: string, contract: string] {
  const [network = '', contract = ''] = (tokenKey ?? '').split(/:(.*)/s)
  return [network, contract]
}

/** Returns the market of a perpetual's page, or null for other pages. */
export function perpName({ tokenKey, symbol, hint }: TokenDetailTarget): string | null {
  if (tokenKey?.startsWith('perp:')) return tokenKey.slice('perp:'.length) || null
  return hint === 'perp' && symbol ? cleanSym(symbol) : null
}

const liquidity = (pool: TokenPool) => Number(pool.liquidityUsd) || 0

/** Returns the pool with the highest liquidity, the first one of equals. */
export const bestPool = (pools: readonly TokenPool[] = []): TokenPool | undefined =>
  pools.reduce<TokenPool | undefined>(
    (best, pool) => (best && liquidity(best) >= liquidity(pool) ? best : pool),
    undefined,
  )

/** Returns where the app can trade a token, or null. */
export function tradeTarget(
  target: TokenDetailTarget,
  resolved: ResolvedToken | null,
  market: TokenMarket | null,
): TradeTarget | null {
  // The page of a perpetual offers only the perpetual, not the coin.
  if (!resolved || target.hint === 'perp' || target.tokenKey?.startsWith('perp:')) return null
  const [keyNetwork, contract] = keyParts(target.tokenKey)
  const asset =
    resolved.kind === 'onchain'
      ? { chain: resolved.chain || keyNetwork, contract: resolved.contract || contract }
      : resolved.kind === 'crypto'
        ? resolved.swap
        : null
  const chain = chainOfNetwork(asset?.chain)?.key ?? ''
  if (!asset?.contract || !swapChains().includes(chain)) return null
  return {
    chain,
    contract: asset.contract,
    symbol: cleanSym(resolved.symbol || target.symbol),
    decimals: market?.token?.decimals ?? null,
  }
}
