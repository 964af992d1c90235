/**
 * Privacy of trades, results and holdings. All code that shows them has to use this file. The response to a
 * stranger must not depend on private data in any way.
 */

import { DAY } from '../../src/platform/durations'
import type { Service, SocialPrivacy } from '../context'
import type { Database } from '../db'
import { percentOfCost } from './averageCost'
import { MIRROR } from './tables'
import type { TradeRow } from './tradeBook'

export type Shown = Pick<SocialPrivacy, 'holdings' | 'pnl'>

export const FIRST_PRIVACY: SocialPrivacy = { dm: 'all', pnl: 'pct', holdings: 'none' }

/** Limits a query to traders who share something, which makes it fast. */
const whoShows = (field: keyof Shown, ...choices: string[]) => `user_id in (
  select user_id from profiles
  where json_extract(privacy, '$.${field}') in (${choices.map((allowed) => `'${allowed}'`)})
  union all select user_id from profiles where user_id >= ${MIRROR})`

/** SQL conditions for trades that other users may see. */
export const SHOWS_RESULT = whoShows('pnl', 'amount')
/**
 * The amount would reveal the profit in dollars together with the percentage, so it is shown only if both are
 * public.
 */
export const SHOWS_SIZE = `(${whoShows('holdings', 'amount')} and ${SHOWS_RESULT})`
export const IS_PUBLIC = `(${whoShows('holdings', 'who', 'amount')} or told)`

/**
 * Profits of hidden trades are included until the last midnight only. Otherwise observers could detect the
 * time of a sale and find the transaction on the chain.
 */
export const toldUntil = () => Math.floor(Date.now() / DAY) * DAY

export const isPublic = ({ holdings, told }: TradeRow) => holdings !== 'none' || Boolean(told)

const choice = (field: keyof Shown) => `case
  when trades.user_id >= ${MIRROR} then 'amount'
  else coalesce(json_extract(profiles.privacy, '$.${field}'), '${FIRST_PRIVACY[field]}') end`

/** Creates a view of all trades with the privacy settings of their traders. */
export function shareTrades(db: Database) {
  db.exec(`
    create index if not exists profiles_by_holdings on profiles (json_extract(privacy, '$.holdings'));
    create index if not exists profiles_by_pnl on profiles (json_extract(privacy, '$.pnl'));
    create temp view shared_trades as
      select trades.*, ${choice('holdings')} as holdings, ${choice('pnl')} as pnl,
        exists (select 1 from posts where trade_id = trades.id and text <> '') as told
      from trades left join profiles on profiles.user_id = trades.user_id
      where side <> 'out';
  `)
}

/** Returns what a reader may see of a user's holdings and results. */
export function shownTo(
  { people }: Pick<Service, 'people'>,
  { userId, privacy }: { userId: number; privacy: SocialPrivacy },
  readerId: number | null,
): Shown {
  if (userId === readerId || userId > MIRROR) return { holdings: 'amount', pnl: 'amount' }
  if (readerId !== null && people.hasBlock(readerId, userId))
    return { holdings: 'none', pnl: 'hidden' }
  return privacy
}

/** Rounds a value, because exact ones would identify the transaction on the chain, and so the address. */
export const roundForPrivacy = (value: number) => Number(value.toPrecision(4))

/** Returns the fields of a trade for other users. */
export function sharedFields(trade: TradeRow) {
  const { holdings, pnl, realized_usd: earned, market_cap_usd: marketCap } = trade
  const showsSize = holdings === 'amount' && pnl === 'amount'
  const percent = percentOfCost(earned ?? 0, trade.cost_usd)
  return {
    ...whatOf(trade),
    amount: showsSize ? roundForPrivacy(trade.qty) : undefined,
    usdValue: showsSize ? roundForPrivacy(trade.usd_value) : undefined,
    priceUsd: roundForPrivacy(trade.price_usd),
    marketCapUsd: marketCap === null ? undefined : roundForPrivacy(marketCap),
    pnlMasked: pnl === 'hidden' || (pnl === 'pct' && earned !== null),
    realizedPnlUsd: pnl === 'amount' && earned !== null ? roundForPrivacy(earned) : undefined,
    // Hidden if the profit in dollars is public, because both would reveal the amount.
    realizedPnlPct: pnl === 'pct' && percent !== null ? Number(percent.toFixed(2)) : undefined,
  }
}

/** Returns the same fields in the format of signals, which names two of them differently. */
export function signalFields(trade: TradeRow) {
  const { usdValue: sizeUsd, realizedPnlUsd: pnlUsd, ...fields } = sharedFields(trade)
  return { ...fields, id: trade.id, sizeUsd, pnlUsd }
}

/** Returns the fields of a trade for the trader. */
export const ownFields = (trade: TradeRow) => ({
  ...whatOf(trade),
  amount: trade.qty,
  usdValue: trade.usd_value,
  priceUsd: trade.price_usd,
  marketCapUsd: trade.market_cap_usd ?? undefined,
  pnlMasked: false,
  realizedPnlUsd: trade.realized_usd ?? undefined,
  realizedPnlPct: percentOfCost(trade.realized_usd ?? 0, trade.cost_usd) ?? undefined,
})

const whatOf = (trade: TradeRow) => ({
  category: trade.kind,
  action: trade.action ?? undefined,
  symbol: trade.symbol,
  side: trade.side,
  chain: trade.chain,
  contract: trade.contract ?? undefined,
  tokenKey: trade.token_key ?? undefined,
})
