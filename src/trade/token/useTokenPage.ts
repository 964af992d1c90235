import { useMemo } from 'react'
import { Radar } from '../../api/social'
import { Discover } from '../../api/wallet'
import type { TokenDetailTarget } from '../../chains/tokenKeys'
import { bestPool, cleanSym, keyParts, perpName, tradeTarget } from './tokenTarget'
import { useAnswer } from './useAnswer'

/** What the service knows of the token that the screen was opened with. */
export function useTokenPage(target: TokenDetailTarget) {
  const { tokenKey, symbol } = target
  const resolution = useAnswer(JSON.stringify(target), () => Discover.resolve(target))
  const resolved = resolution.answer
  const kind = resolved?.kind === 'onchain' || resolved?.kind === 'crypto' ? resolved.kind : null

  const [network, keyContract] = keyParts(tokenKey)
  const chain = resolved?.chain || network
  const contract = resolved?.contract || keyContract
  const onChain = kind === 'onchain' && chain && contract ? `${chain}:${contract}` : null
  const market = useAnswer(onChain, () => Discover.token(chain, contract))
  const security = useAnswer(onChain, () => Discover.security(chain, contract))

  const perp = perpName(target)
  const perpStats = useAnswer(perp, () => Radar.perpStats(perp ?? '')).answer?.stats

  const facts = market.answer
  const token = facts?.token
  const pool = useMemo(() => bestPool(facts?.pools), [facts])

  return {
    kind,
    settled: resolution.settled,
    failed: resolution.failed,
    retry: resolution.retry,
    resolved,
    chain,
    contract,
    /** The market's name on the page of a perpetual contract. */
    perp,
    perpStats,
    network: facts?.network || chain.toLowerCase(),
    pool,
    securitySettled: security.settled,
    security: security.answer,
    symbol: cleanSym(resolved?.symbol || token?.symbol || resolved?.ticker || symbol),
    logoUrl: token?.imageUrl || resolved?.image,
    price: token?.priceUsd ?? pool?.priceUsd ?? resolved?.priceUsd ?? perpStats?.markPx,
    change: pool?.change24h ?? resolved?.change24h ?? perpStats?.change24h,
    marketCap: token?.mcap ?? token?.fdv ?? pool?.mcap ?? resolved?.mcap,
    volume: token?.volume24hUsd ?? resolved?.vol24h,
    tradeKey: resolved?.tradeKey || ((tokenKey?.indexOf(':') ?? -1) > 0 ? tokenKey : null),
    trade: useMemo(() => tradeTarget(target, resolved, facts), [target, resolved, facts]),
  }
}

export type TokenPage = ReturnType<typeof useTokenPage>
