/*
 * Stores the alerts of users, serves the routes that list, create and delete them, and turns
 * trades and price changes into notifications. Calling alerts creates the table, registers the
 * routes and subscribes one function to both trade events. It returns the price check, which the
 * caller has to run, because no timer is started here. Price alerts remember on which side of the
 * target the price was, so that only a crossing counts. Alerts for trades have no such state.
 */
import { z } from 'zod'
import { DAY } from '../../src/platform/durations'
import { tradeAction } from '../../src/social/kit/describeTrade'
import type { Service } from '../context'
import { ServiceError } from '../errors'
import { id, maybe, text, truncated } from '../fields'
import { takes } from '../requests'
import type { Notices } from '../wallet/notices'
import { priceAt } from '../wallet/prices'
import { SOCIAL } from './people'
import { MIRROR } from './tables'
import { findKey, type KnownKey } from './tokenKeys'
import type { TradeBook, TradeRow } from './tradeBook'
import { isPublic } from './visibility'

const MAX_ALERTS = 100
/** Minimum time between two notifications of an alert, for prices that fluctuate around the target. */
const MIN_INTERVAL_MS = DAY

type Alert = {
  id: number
  user_id: number
  kind: 'price' | 'follow_trade' | 'radar_signal'
  /**
   * A token key for price alerts, otherwise a user ID as decimal text. For radar_signal, the ID is
   * stored without the MIRROR offset.
   */
  target_key: string
  op: 'gte' | 'lte' | null
  threshold: number | null
  symbol: string | null
  label: string | null
  created_at: number
  /** Whether the price was beyond the target at the last check. */
  is_met: 0 | 1
  /**
   * Time of the last notification in milliseconds, or null before the first. Crossings without a
   * notification leave it unchanged.
   */
  fired_at: number | null
}

/**
 * Which fields are required depends on the kind, so subjectOf checks that: a price alert needs op
 * and threshold, and the other kinds discard them.
 */
const newAlert = {
  kind: z.enum(['price', 'follow_trade', 'radar_signal']),
  targetKey: text(),
  op: maybe(z.enum(['gte', 'lte'])),
  threshold: maybe(z.number().positive()),
  label: maybe(truncated(80)),
}

/** If the price is already beyond the target, it first has to return. */
const isBeyond = (price: number, { op, threshold }: { op: string | null; threshold: number }) =>
  op === 'gte' ? price >= threshold : price <= threshold

/**
 * Rounds to six significant digits, and Number drops the trailing zeros: 64123.456 becomes
 * $64123.5, and 0.5 stays $0.5.
 */
const dollars = (price: number) => `$${Number(price.toPrecision(6))}`
const refuse = (message: string) => new ServiceError(400, message, 'BAD_ALERT')

/** Price alerts, and alerts for trades of other users. */
export function alerts(service: Service, news: Notices, book: TradeBook) {
  const { app, db, accounts, people } = service
  db.exec(`
    create table if not exists alerts (
      id integer primary key autoincrement,
      user_id integer not null references users on delete cascade, kind text not null,
      target_key text not null, op text, threshold real, symbol text, label text,
      created_at integer not null, is_met integer not null default 0, fired_at integer);
    create index if not exists alerts_on on alerts (kind, target_key);
    create index if not exists alerts_of_user on alerts (user_id);
  `)
  const of = (userId: number) =>
    db.rows<Alert>`select * from alerts where user_id = ${userId} order by id desc`

  app.get(`${SOCIAL}/alerts`, (request) => {
    const { userId } = accounts.session(request)
    return {
      alerts: of(userId).map((alert) => ({
        id: alert.id,
        kind: alert.kind,
        targetKey: alert.target_key,
        op: alert.op ?? undefined,
        threshold: alert.threshold ?? undefined,
        symbol: alert.symbol ?? undefined,
        label: alert.label,
        handle:
          alert.kind === 'follow_trade'
            ? people.person(Number(alert.target_key)).handle
            : undefined,
        enabled: true,
        firedAt: alert.fired_at ? new Date(alert.fired_at).toISOString() : undefined,
        createdAt: new Date(alert.created_at).toISOString(),
      })),
    }
  })

  /** Validates the target of an alert. */
  function subjectOf(
    userId: number,
    { kind, op, threshold, targetKey }: z.output<z.ZodObject<typeof newAlert>>,
  ) {
    if (kind === 'price') {
      const token = findKey(targetKey)
      if (!token) throw refuse('该代币暂无价格,无法设置提醒')
      if (!op || !threshold) throw refuse('请求参数有误')
      // With a target of 100 or more and a price of 105, the alert starts as met, so it stays
      // silent until the price has fallen below 100 and risen again. The query in watchPrices
      // repeats this comparison in SQL, so both must treat equality alike.
      const isMet = isBeyond(priceAt(token.coin, Date.now()), { op, threshold })
      return { kind, targetKey, op, threshold, symbol: token.symbol, isMet }
    }
    // At most 15 digits, so that the number is exact. Anything else becomes 0 and is refused
    // below.
    const id = /^\d{1,15}$/.test(targetKey) ? Number(targetKey) : 0
    const watched = kind === 'radar_signal' ? MIRROR + id : id
    const isKnown = id > 0 && people.person(watched).handle !== ''
    if (!isKnown || watched === userId) {
      throw refuse('请求参数有误')
    }
    // The number is turned back into text without leading zeros, so "007" and "7" are the same
    // target when duplicates are searched and trades are matched.
    return { kind, targetKey: String(id), op: null, threshold: null, symbol: null, isMet: false }
  }

  app.post(`${SOCIAL}/alerts`, takes({ body: newAlert }), (request) => {
    const { userId } = accounts.session(request)
    const { body } = request
    const { kind, targetKey, op, threshold, symbol, isMet } = subjectOf(userId, body)
    const existing = of(userId)
    // The label isn't compared, so repeating an alert with another label returns the existing one
    // with its old label. This comes before the limit, so a repeat still succeeds for a user with
    // 100 alerts.
    const same = existing.find(
      (alert) =>
        alert.kind === kind &&
        alert.target_key === targetKey &&
        alert.op === op &&
        alert.threshold === threshold,
    )
    if (same) return { id: same.id }
    if (existing.length >= MAX_ALERTS) throw refuse('提醒数量已达上限,请先删除一些')
    // The values have no column names, so they must keep the order of the columns in the table.
    const id = db.value<number>`insert into alerts
      values (null, ${userId}, ${kind}, ${targetKey}, ${op}, ${threshold}, ${symbol},
        ${body.label ?? ''}, ${Date.now()}, ${Number(isMet)}, null) returning id`
    return { id }
  })

  app.delete(`${SOCIAL}/alerts/:id`, takes({ params: { id } }), (request) => {
    const { userId } = accounts.session(request)
    // The condition on the user protects the alerts of others. An ID that matches nothing is not
    // an error.
    db.run`delete from alerts where id = ${request.params.id} and user_id = ${userId}`
  })

  function tellOfTrade(trade: TradeRow) {
    const { user_id: traderId, symbol } = trade
    if (!isPublic(trade)) return
    // A user who watches the same trader with both kinds of alert is notified once per call,
    // thanks to distinct. Stored IDs are positive, so a trader whose ID is not above MIRROR
    // matches no radar_signal alert.
    const watchers = db.values<number>`select distinct user_id from alerts
      where (kind = 'follow_trade' and target_key = ${String(traderId)})
      or (kind = 'radar_signal' and target_key = ${String(traderId - MIRROR)})`
    const { displayName, handle } = people.person(traderId)
    for (const userId of watchers) {
      // Skips only this notification. The alert itself stays.
      if (people.hasBlock(userId, traderId)) continue
      news.add(userId, {
        box: 'notice',
        kind: 'social_alert',
        category: 'feed',
        title: '{name} 有新成交',
        body: tradeAction(trade).sentence,
        values: { name: displayName?.trim() || `@${handle}`, symbol },
        data: { handle },
        from: traderId,
      })
    }
  }
  book.onTrade(tellOfTrade)
  book.onDisclosure(tellOfTrade)

  function tellOfPrice(alert: Alert, { key, symbol }: KnownKey, price: number) {
    const { user_id, op, threshold } = alert
    news.add(user_id, {
      // In the same box as payments, because the bell shows unread ones.
      box: 'tx',
      kind: 'social_alert',
      category: 'market',
      title: op === 'gte' ? '{symbol} 已突破 {target}' : '{symbol} 已跌破 {target}',
      body: '现价 {price}',
      values: { symbol, target: dollars(threshold ?? 0), price: dollars(price) },
      data: { tokenKey: key, symbol },
    })
  }

  return function watchPrices(now = Date.now()) {
    // Each token is looked up once, however many alerts share it.
    for (const key of db.values<string>`select distinct target_key from alerts where kind = 'price'`) {
      const token = findKey(key)
      // These alerts keep their state and are tried again at the next check.
      if (!token) continue
      const price = priceAt(token.coin, now)
      // Alerts whose price has crossed the target in either direction since the last check.
      const turned = db.rows<Alert>`select * from alerts where kind = 'price' and target_key = ${key}
        and is_met <> case op when 'gte' then ${price} >= threshold else ${price} <= threshold end`
      for (const alert of turned) {
        // The query returns only alerts whose stored state differs from the current one, so the
        // opposite is the current state.
        const isMet = !alert.is_met
        // For a target of 100 or more, a rise from 99 to 101 notifies, and the fall back to 99
        // only resets the state. Another rise within the minimum interval is stored as met without
        // a notification, and isn't made up for later. Without an earlier notification, the time
        // counts as 0, so the first crossing isn't held back.
        const shouldNotify = isMet && now - (alert.fired_at ?? 0) > MIN_INTERVAL_MS
        // Saved before the notification is added, so if adding it fails, the next check doesn't
        // see the same crossing again.
        db.run`update alerts set is_met = ${Number(isMet)},
          fired_at = ${shouldNotify ? now : alert.fired_at} where id = ${alert.id}`
        if (shouldNotify) tellOfPrice(alert, token, price)
      }
    }
  }
}
