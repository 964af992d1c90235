/*
 * Serves the smart money routes: signals, trader profiles, follows, reactions, reposts, token
 * totals and figures of perpetual markets. A tracked trader owns trades under the user ID `MIRROR`
 * plus its own ID, and a signal is such a trade marked as main. Requests that show traders first
 * record their new trades through `lookAgain`; the handlers then read them from the database.
 * `signalOf` and `described` turn rows and traders into answers, and `find` guards the routes that
 * take a signal ID.
 */
import type { RadarSignal, RadarTrader } from '../../../src/api/social'
import { DAY } from '../../../src/platform/durations'
import type { Service } from '../../context'
import { ServiceError } from '../../errors'
import { id, maybe, pageSize, text } from '../../fields'
import { clientId } from '../../idempotency'
import { takes } from '../../requests'
import { runPeriodically } from '../../runPeriodically'
import { markets, tickerOf } from '../../trade/exchange/markets'
import { strangeAddress } from '../../trade/token/localMarket'
import { networkOf } from '../../trade/token/networks'
import type { Notices } from '../../wallet/notices'
import { pageOf, pages } from '../pages'
import { readerOf } from '../people'
import { addPost } from '../postRows'
import { onComment, onLike, reactions } from '../reactions'
import { reports } from '../reports'
import { MIRROR } from '../tables'
import { findKey } from '../tokenKeys'
import type { TradeBook, TradeRow } from '../tradeBook'
import { signalFields } from '../visibility'
import { words } from '../words'
import { channels, countTrades, RADAR } from './channels'
import { type Trader, traders } from './trackedTraders'
import { traderStats } from './traderStats'
import { watchTraders } from './watchTraders'

/**
 * Serves both as the shortest time between two looks and as the interval of the background round.
 */
const LOOK_MS = 10_000
/** Requests that show tracked traders. Their trades are generated only when needed. */
const SHOWS_TRADERS = /^\/api\/(radar\/|social\/.*(leaderboard|scope=following|profile\/|trades))/

const byId = takes({ params: { id } })

const noSignal = () => new ServiceError(404, '信号不存在或已过期', 'NO_SIGNAL')

/** Smart money: the trades of tracked traders, with likes and comments. */
export function radar(service: Service, news: Notices, book: TradeBook) {
  const { app, db, accounts, people, origin } = service
  const look = watchTraders(service, book)
  const marks = reactions(service, 'signal')
  channels(service, news, book)

  let lookedAt = 0
  function lookAgain() {
    if (Date.now() - lookedAt < LOOK_MS) return
    // Set before `look` runs, so a look that throws isn't tried again by every request in the next
    // ten seconds.
    lookedAt = Date.now()
    look()
  }
  // Runs before the handler, which therefore finds the new trades. The URL includes the query, so
  // `scope=following` can match.
  app.addHook('onRequest', async ({ url }) => {
    if (SHOWS_TRADERS.test(url)) lookAgain()
  })

  async function round() {
    // Does nothing until a request has produced the first trades. From then on the traders keep
    // trading without requests, so subscribers of their channels get notices.
    if (db.row`select 1 from trades where user_id > ${MIRROR}`) lookAgain()
  }
  runPeriodically(service, LOOK_MS, round, 'Could not update tracked traders, retrying:')

  function traderOf(id: number): Trader {
    const trader = traders.find((candidate) => candidate.id === id)
    if (!trader) throw new ServiceError(404, '交易者不存在', 'NO_TRADER')
    return trader
  }

  function described(trader: Trader, readerId: number | null): RadarTrader {
    const { id, name, label, category, chain } = trader
    const { handle, displayName, avatarUrl } = people.person(MIRROR + id)
    return {
      id,
      address: strangeAddress(chain, name),
      display: name,
      label,
      chain: networkOf(chain),
      category,
      tradeCount: countTrades(db, id, 30 * DAY),
      following: readerId !== null && people.follows(readerId, MIRROR + id),
      socialHandle: handle,
      socialDisplay: displayName ?? undefined,
      socialAvatarUrl: avatarUrl ?? undefined,
    }
  }

  function signalOf(trade: TradeRow, readerId: number | null): RadarSignal {
    // The stored owner is converted back to the trader's own ID; an owner that isn't in the list
    // ends in a 404 error.
    const trader = traderOf(trade.user_id - MIRROR)
    return {
      ...signalFields(trade),
      category: trader.category,
      chain: trade.chain,
      tokenKey: trade.token_key ?? undefined,
      blockTime: new Date(trade.at).toISOString(),
      trader: described(trader, readerId),
      ...marks.counts(trade.id, readerId),
    }
  }

  /** Returns the profile IDs of tracked traders as JSON for a query. */
  const idsOf = (chosen: readonly Trader[]) => JSON.stringify(chosen.map(({ id }) => MIRROR + id))
  // No category and `all` select everyone, and an unknown category selects nobody.
  const inCategory = (category?: string) =>
    traders.filter((trader) => !category || category === 'all' || trader.category === category)

  function find(id: number): TradeRow {
    const trade = book.find(id)
    // Trades of ordinary users and trades not marked as main get the same error as unknown IDs, so
    // the routes can't be used to react to them.
    if (!trade || trade.user_id < MIRROR || !trade.is_main) throw noSignal()
    return trade
  }

  const feed = takes({ query: { ...pages, category: maybe(text()), scope: maybe(text()) } })
  app.get(`${RADAR}/feed`, feed, (request) => {
    const { category, scope, limit, cursor } = request.query
    const readerId = readerOf(service, request)
    // With the scope `following`, a visitor without a session gets no traders and thus an empty
    // feed. Any other scope has no effect.
    const chosen = inCategory(category).filter(
      ({ id }) =>
        scope !== 'following' || (readerId !== null && people.follows(readerId, MIRROR + id)),
    )
    // Pages continue from the pair of time and ID, because trades can share a time. After a page
    // that ends at (500, 7), the trade (500, 6) still follows; comparing `at` alone would skip it.
    const page = pageOf({
      cursor,
      limit,
      read: ({ at, id }, count) => db.rows<TradeRow>`select * from shared_trades
        where (at, id) < (${at}, ${id}) and is_main
        and user_id in (select value from json_each(${idsOf(chosen)}))
        order by at desc, id desc limit ${count}`,
      isShown: ({ user_id }) => readerId === null || !people.hasBlock(readerId, user_id),
    })
    return {
      items: page.rows.map((trade) => signalOf(trade, readerId)),
      nextCursor: page.nextCursor,
    }
  })

  const list = takes({ query: { category: maybe(text()), limit: pageSize(50, 100) } })
  app.get(`${RADAR}/traders`, list, (request) => {
    const { category, limit } = request.query
    const readerId = readerOf(service, request)
    // Ranks by trades of the last day, while the `tradeCount` in the answer covers 30 days. The
    // limit is applied after sorting, and equal counts keep the order of `traders`.
    const items = inCategory(category)
      .map((trader) => ({ trader, recent: countTrades(db, trader.id, DAY) }))
      .sort((a, b) => b.recent - a.recent)
      .slice(0, limit)
    return { items: items.map(({ trader }) => described(trader, readerId)) }
  })

  app.get(`${RADAR}/trader/:id`, byId, (request) => {
    const readerId = readerOf(service, request)
    const trader = traderOf(request.params.id)
    // The statistics need the trades of all 30 days, while the answer lists only the newest 30
    // trades as events.
    const trades = db.rows<TradeRow>`select * from shared_trades
      where user_id = ${MIRROR + trader.id} and is_main and at > ${Date.now() - 30 * DAY}
      order by at desc, id desc`
    return {
      trader: {
        ...described(trader, readerId),
        stats: traderStats(trader, trades, origin, Date.now()),
      },
      events: trades.slice(0, 30).map((trade) => {
        // The trader is already part of the answer, so each event omits it.
        const { trader: _, ...event } = signalOf(trade, readerId)
        return event
      }),
    }
  })

  const followed = takes({ body: { traderId: id } })
  app.post(`${RADAR}/follow`, followed, (request) => {
    const { userId } = accounts.session(request)
    // Looking up the trader first rejects unknown IDs, so this route can't make someone follow an
    // arbitrary account.
    people.follow(userId, MIRROR + traderOf(request.body.traderId).id)
  })
  app.delete(`${RADAR}/follow`, followed, (request) => {
    const { userId } = accounts.session(request)
    const { id } = traderOf(request.body.traderId)
    db.run`delete from follows where user_id = ${userId} and followed_id = ${MIRROR + id}`
  })

  app.get(`${RADAR}/signal/:id`, byId, (request) => {
    const readerId = readerOf(service, request)
    const trade = find(request.params.id)
    return { signal: signalOf(trade, readerId), comments: marks.comments(trade.id, readerId) }
  })
  app.post(`${RADAR}/signal/:id/like`, onLike, (request) => {
    const { userId } = accounts.session(request)
    const { id } = find(request.params.id)
    // A request without `on` is a like: undefined differs from false.
    marks.like(id, userId, request.body.on !== false)
    return marks.counts(id, userId)
  })
  app.post(`${RADAR}/signal/:id/comment`, onComment, (request) => {
    const { userId } = accounts.session(request)
    const { id } = find(request.params.id)
    const { text, clientId: name } = request.body
    // User, purpose and client ID identify a repeated request. The totals are read outside `once`,
    // so a repetition is answered with current numbers.
    service.once({ what: 'comment', by: userId, name }, () => marks.comment(id, userId, text))
    return marks.counts(id, userId)
  })
  // Reposts quote the stored signal and ignore the quote in the request.
  const repost = takes({ params: { id }, body: { take: maybe(words(2000, 60)), clientId } })
  app.post(`${RADAR}/signal/:id/repost`, repost, (request) => {
    const { userId } = accounts.session(request)
    const { id } = find(request.params.id)
    const { take: text = '', clientId } = request.body
    const quote = { quote_kind: 'signal', quote_id: id } as const
    return service.once({ what: 'repost', by: userId, name: clientId }, () => {
      addPost(db, { user_id: userId, kind: 'thesis', text, ...quote })
      return { ok: true }
    })
  })
  reports(service, `${RADAR}/report`, ['signal'])

  const active = takes({
    query: {
      tag: maybe(text()),
      limit: pageSize(30, 100),
      chain: maybe(text()),
      tokenKey: maybe(text()),
    },
  })
  app.get(`${RADAR}/smart-tokens`, active, ({ query }) => {
    const { tag = 'smart_money', limit, chain, tokenKey } = query
    // Three cases: null means that no token was asked for, a key restricts the query, and
    // undefined means that the token is unknown, which gives an empty list rather than totals of
    // all tokens.
    const wantedKey = tokenKey ? findKey(tokenKey)?.key : null
    if (wantedKey === undefined) return { list: [] }
    const network = chain ? networkOf(chain) : null
    const tagged = idsOf(traders.filter(({ label }) => label === tag))
    // Without a token only main trades count; with one, its other trades count too. Purchases of
    // 300 and 120 dollars and a sale of 100 give a net inflow of 320. Tokens with equally many
    // wallets are ordered by the size of the flow, whether in or out.
    const list = db.rows<object>`
      select token_key as tokenKey, symbol, chain, count(distinct user_id) as walletCount,
        sum(side = 'buy') as buyCount, sum(side = 'sell') as sellCount,
        sum(case side when 'buy' then usd_value else -usd_value end) as netInflowUsd
      from trades where kind = 'token' and at > ${Date.now() - DAY}
        and user_id in (select value from json_each(${tagged}))
        and (token_key = ${wantedKey} collate nocase or (${wantedKey} is null and is_main))
        and (${network} is null or chain = ${network})
      group by chain, symbol order by walletCount desc, abs(netInflowUsd) desc limit ${limit}`
    return { list: list.map((row) => ({ tag, ...row })) }
  })

  app.get(`${RADAR}/perp-stats`, takes({ query: { symbol: text() } }), ({ query }) => {
    const market = markets.find(({ symbol }) => symbol === query.symbol)
    // An unknown symbol gets an empty answer instead of an error.
    if (!market) return {}
    const ticker = tickerOf(market, Date.now())
    return {
      stats: {
        funding: ticker.funding,
        openInterestUsd: ticker.openInterest,
        maxLeverage: market.maxLeverage,
        markPx: ticker.markPx,
        oraclePx: ticker.indexPx,
        dayNtlVlm: ticker.vol24h,
        change24h: ticker.change24hPct,
      },
    }
  })
}
