import type { SocialTrade } from '../../api/social'
import { type SharedTrade, toSharedTrade } from '../kit/describeTrade'

/** The trade that a new post is about. */
export type AttachedTrade = {
  tradeEventId: number
  tokenKey?: string
  /** In capitals. */
  symbol?: string
  chain?: string
  side?: string
  category?: string
  action?: string
  /** What others will see of it. */
  shared?: SharedTrade
}

/** The service reads token keys in any letter case. */
export const attach = ({ id, chain, contract, symbol, ...trade }: SocialTrade): AttachedTrade => ({
  tradeEventId: id,
  tokenKey: chain && contract ? `${chain}:${contract}`.toLowerCase() : undefined,
  symbol: symbol?.toUpperCase(),
  chain,
  side: trade.side,
  category: trade.category,
  action: trade.action,
  shared: trade.shared && toSharedTrade({ symbol, side: trade.side, ...trade.shared }, id),
})
