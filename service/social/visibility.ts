/**
 * Who may see what of somebody's money. Everything that tells of trades, results or holdings asks
 * here; of what lies in somebody else's wallets nothing may depend that a stranger can try out.
 */

import { DAY } from '../../src/platform/durations'
import type { Service, SocialPrivacy } from '../context'
import type { Database } from '../db'
import { percentOfCost } from './averageCost'
import { MIRROR } from './tables'
import type { TradeRow } from './tradeBook'

export type Shown = Pick<SocialPrivacy, 'holdings' | 'pnl'>

export const FIRST_PRIVACY: SocialPrivacy = { dm: 'all', pnl: 'pct', holdings: 'none' }

/**
 * The traders who let others see something: from them a query comes quickly to the few trades that it
 * may show.
 */
const whoShows = (field: keyof Shown, ...choices: string[]) => `user_id in (
  select user_id from profiles
  where json_extract(privacy, '$.${field}') in (${choices.map((one) => `'${one}'`)})
  union all select user_id from profiles where user_id >= ${MIRROR})`

/** Conditions on trades in a query, for readers who are not their traders. */
export const SHOWS_RESULT = whoShows('pnl', 'amount')
/** A size tells the result in dollars to whoever knows the percentage: only both are public. */
export const SHOWS_SIZE = `(${whoShows('holdings', 'amount')} and ${SHOWS_RESULT})`
export const IS_PUBLIC = `(${whoShows('holdings', 'who', 'amount')} or told)`

/**
 * Until when others learn what hidden trades have earned: the last midnight. Whoever looked again and
 * again would see the moment of each sale, and find on its public chain who sold just then, with just
 * such a result.
 */
export const toldUntil = () => Math.floor(Date.now() / DAY) * DAY

export const isPublic = ({ holdings, told }: TradeRow) => holdings !== 'none' || Boolean(told)

const choice = (field: keyof Shown) => `case
  when trades.user_id >= ${MIRROR} then 'amount'
  else coalesce(json_extract(profiles.privacy, '$.${field}'), '${FIRST_PRIVACY[field]}') end`

/** Trades with what their traders let others see of them, and whether they told of one themselves. */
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

/** What a reader, or a guest, gets to see of somebody's holdings and results. */
export function shownTo(
  { people }: Pick<Service, 'people'>,
  { userId, privacy }: { userId: number; privacy: SocialPrivacy },
  readerId: number | null,
): Shown {
  if (userId === readerId || userId > MIRROR) return { holdings: 'amount', pnl: 'amount' }
  if (readerId !== null && people.apart(readerId, userId))
    return { holdings: 'none', pnl: 'hidden' }
  return privacy
}

/** Exact figures would lead to the transaction on its public chain, and so to the address. */
export const roundForPrivacy = (value: number) => Number(value.toPrecision(4))

/** The fields of a trade that others may see. */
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
    // Beside the dollars it would tell the size.
    realizedPnlPct: pnl === 'pct' && percent !== null ? Number(percent.toFixed(2)) : undefined,
  }
}

/** The same figures in the form of a smart-money signal, which names two of them differently. */
export function signalFields(trade: TradeRow) {
  const { usdValue: sizeUsd, realizedPnlUsd: pnlUsd, ...fields } = sharedFields(trade)
  return { ...fields, id: trade.id, sizeUsd, pnlUsd }
}

/** The fields that the trader sees. */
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
