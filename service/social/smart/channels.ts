/*
 * Offers one channel per trader category, which users can follow to hear about new trades. The
 * routes list the channels and change the rows of `channel_follows`; the listener on the trade
 * book reads these rows and sends the notices. `told_at` in each row holds back further notices
 * for a while.
 */
import { z } from 'zod'
import { DAY, HOUR } from '../../../src/platform/durations'
import { tradeAction } from '../../../src/social/kit/describeTrade'
import type { Service } from '../../context'
import type { Database } from '../../db'
import { takes } from '../../requests'
import type { Notices } from '../../wallet/notices'
import { readerOf } from '../people'
import { MIRROR } from '../tables'
import type { TradeBook } from '../tradeBook'
import { type Category, traders } from './trackedTraders'

export const RADAR = '/api/radar/v1/radar'

/** Minimum time between two notifications of a category. */
const MIN_INTERVAL_MS = HOUR

/**
 * `{name}` in a title corresponds to the key `name` in the notice's `values`.
 */
const titles: Record<Category, string> = {
  perp: '合约频道:{name} 有新动作',
  meme: 'Meme 频道:{name} 有新动作',
  spot: '现货频道:{name} 有新动作',
}
/**
 * The keys of `titles` decide which channels are listed, in which order, and which names the
 * follow routes accept.
 */
const categories = Object.keys(titles) as Category[]

/** Counts the recent trades of a tracked trader. */
export const countTrades = (db: Database, traderId: number, sinceMs: number) =>
  db.value<number>`select count(*) from trades
    where user_id = ${MIRROR + traderId} and is_main and at > ${Date.now() - sinceMs}`

/** Categories of tracked traders. Subscribers are notified about their trades. */
export function channels(service: Service, news: Notices, book: TradeBook) {
  const { app, db, accounts, people } = service
  db.exec(`create table if not exists channel_follows (
    user_id integer not null references users on delete cascade, category text not null,
    told_at integer not null default 0, primary key (user_id, category))`)

  // A null reader follows nothing, because `user_id = null` is never true in SQL.
  const follows = (userId: number | null, category: string) =>
    Boolean(
      db.row`select 1 from channel_follows where user_id = ${userId} and category = ${category}`,
    )

  app.get(`${RADAR}/channels`, (request) => {
    const readerId = readerOf(service, request)
    return {
      channels: categories.map((category) => {
        // Holds one count per trader: 3, 0 and 2 give two active traders and five events.
        const events = traders
          .filter((trader) => trader.category === category)
          .map(({ id }) => countTrades(db, id, DAY))
        return {
          category,
          active: events.filter((count) => count > 0).length,
          events24h: events.reduce((sum, count) => sum + count, 0),
          following: follows(readerId, category),
        }
      }),
    }
  })

  const named = takes({ body: { category: z.enum(categories) } })
  app.post(`${RADAR}/channel/follow`, named, (request) => {
    const { userId } = accounts.session(request)
    // A new row starts with `told_at` 0, so the next trade is reported at once. Following again
    // keeps the existing row and its waiting time.
    db.run`insert or ignore into channel_follows (user_id, category)
      values (${userId}, ${request.body.category})`
  })
  app.delete(`${RADAR}/channel/follow`, named, (request) => {
    const { userId } = accounts.session(request)
    db.run`delete from channel_follows where user_id = ${userId}
      and category = ${request.body.category}`
  })

  book.onTrade((trade) => {
    const { user_id, symbol } = trade
    const trader = traders.find(({ id }) => MIRROR + id === user_id)
    if (!trader) return
    const now = Date.now()
    // The hour applies to a user and category, not to each trader. After a notice at 10:00, a
    // trade at 10:40 is left out and one at 11:01 is reported.
    const waiting = db.values<number>`select user_id from channel_follows
      where category = ${trader.category} and told_at < ${now - MIN_INTERVAL_MS}`
    for (const userId of waiting) {
      // Without this update, the next trade of the category would notify the same user again.
      db.run`update channel_follows set told_at = ${now} where user_id = ${userId}
        and category = ${trader.category}`
      news.add(userId, {
        box: 'notice',
        kind: 'social_alert',
        category: 'feed',
        title: titles[trader.category],
        body: tradeAction(trade).sentence,
        values: { name: trader.name, symbol },
        data: { handle: people.person(user_id).handle },
      })
    }
  })
}
