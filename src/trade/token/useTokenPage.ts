/*
 * Combines several requests into the data of one token page. The target is resolved first, because
 * the market and security requests need the chain and contract from that answer and wait until the
 * token is known to be on-chain. The figures of a perpetual need only its name and don't wait.
 * Each displayed value then comes from the first source that has one.
 */
import { useMemo } from 'react'
import { Radar } from '../../api/social'
import { Discover } from '../../api/wallet'
import { isGenuine } from '../../chains/isGenuine'
import type { TokenDetailTarget } from '../../chains/tokenKeys'
import { cleanSym } from '../../social/kit/tokenTexts'
import { answerOf, useLoad } from '../../ui/useLoad'
import { bestPool, keyParts, perpName, tradeTarget } from './tokenTarget'

/** Loads the service's data about the token of the page. */
export function useTokenPage(target: TokenDetailTarget) {
  const { tokenKey, symbol } = target
  // The key is the target's content, so an equal target in a new object keeps the same key.
  const resolution = useLoad(JSON.stringify(target), () => Discover.resolve(target))
  const resolved = answerOf(resolution.load) ?? null
  const kind = resolved?.kind === 'onchain' || resolved?.kind === 'crypto' ? resolved.kind : null

  const [network, keyContract] = keyParts(tokenKey)
  const chain = resolved?.chain || network
  const contract = resolved?.contract || keyContract
  const onChain = kind === 'onchain' && chain && contract ? `${chain}:${contract}` : null
  const market = useLoad(onChain, () => Discover.token(chain, contract))
  const security = useLoad(onChain, () => Discover.security(chain, contract))

  const perp = perpName(target)
  const perpFigures = useLoad(perp, () => Radar.perpStats(perp ?? ''))

  const perpStats = answerOf(perpFigures.load)?.stats

  const facts = answerOf(market.load) ?? null
  const token = facts?.token
  const pool = useMemo(() => bestPool(facts?.pools), [facts])

  // The key needs a network before its colon: "eth:0xa0b8" qualifies, while "ETH" and ":0xa0b8"
  // give null.
  const tradeKey = resolved?.tradeKey || ((tokenKey?.indexOf(':') ?? -1) > 0 ? tokenKey : null)

  const name = cleanSym(resolved?.symbol || token?.symbol || resolved?.ticker || symbol)
  // Coins and perpetuals are left out, as they have no contract to compare with a known token's.
  const isToken = kind !== 'crypto' && !perp && !!contract && contract !== 'native'

  // The figures use `??`, so a price or change of 0 is kept. Names and links use `||`, so an empty
  // text gives way to the next source.
  return {
    kind,
    settled: resolution.load.status !== 'loading',
    failed: resolution.load.status === 'failed',
    retry: resolution.retry,
    resolved,
    chain,
    contract,
    /** The market's name, on the page of a perpetual. */
    perp,
    perpStats,
    network: facts?.network || chain.toLowerCase(),
    pool,
    securitySettled: security.load.status !== 'loading',
    security: answerOf(security.load) ?? null,
    symbol: name,
    /** Whether the token only has the name of a known one. */
    isFalse:
      isToken && !isGenuine({ chain, symbol: name, token: contract, verified: token?.verified }),
    logoUrl: token?.imageUrl || resolved?.image,
    price: token?.priceUsd ?? pool?.priceUsd ?? resolved?.priceUsd ?? perpStats?.markPx,
    change: pool?.change24h ?? resolved?.change24h ?? perpStats?.change24h,
    marketCap: token?.mcap ?? token?.fdv ?? pool?.mcap ?? resolved?.mcap,
    volume: token?.volume24hUsd ?? token?.volume ?? resolved?.vol24h,
    tradeKey,
    alertKey: tradeKey ?? resolved?.alertKey,
    trade: useMemo(() => tradeTarget(target, resolved, facts), [target, resolved, facts]),
  }
}

export type TokenPage = ReturnType<typeof useTokenPage>
