import type { SocialTrade } from '../../api/social'
import { type SharedTrade, toSharedTrade } from '../kit/describeTrade'

/** The trade that a new post is linked to. */
export type AttachedTrade = {
  tradeEventId: number
  tokenKey?: string
  /** In upper case. */
  symbol?: string
  chain?: string
  side?: string
  category?: string
  action?: string
  /** The details that other users will see. */
  shared?: SharedTrade
}

/** The service ignores the case of token keys. */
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
