import { z } from 'zod'
import { deedOf } from '../../../src/social/kit/tellTrade'
import type { Service } from '../../context'
import { takes } from '../../requests'
import type { Notices } from '../../wallet/notices'
import { readerOf } from '../people'
import { MIRROR } from '../tables'
import type { TradeBook } from '../tradeBook'
import { type Category, traders } from './trackedTraders'

export const RADAR = '/api/radar/v1/radar'

const DAY = 86_400_000
/** A channel reports its latest move, not each of them. */
const PAUSE_MS = 3_600_000

const titles: Record<Category, string> = {
  perp: '合约频道:{name} 有新动作',
  meme: 'Meme 频道:{name} 有新动作',
  spot: '现货频道:{name} 有新动作',
}
const categories = Object.keys(titles) as Category[]

/** Categories of traders that users subscribe to, to be told when one of them trades. */
export function channels(service: Service, news: Notices, book: TradeBook) {
  const { app, db, accounts, people } = service
  db.exec(`create table if not exists channel_follows (
    user_id integer not null references users on delete cascade, category text not null,
    told_at integer not null default 0, primary key (user_id, category))`)

  const follows = db.prepare('select 1 from channel_follows where user_id = ? and category = ?')
  const countEvents = db.prepare(
    'select count(*) as count from trades where user_id = ? and is_main and at > ?',
  )

  app.get(`${RADAR}/channels`, (request) => {
    const readerId = readerOf(service, request)
    return {
      channels: categories.map((category) => {
        const events = traders
          .filter((trader) => trader.category === category)
          .map(({ id }) => countEvents.get(MIRROR + id, Date.now() - DAY) as { count: number })
        return {
          category,
          active: events.filter(({ count }) => count > 0).length,
          events24h: events.reduce((sum, { count }) => sum + count, 0),
          following: readerId !== null && Boolean(follows.get(readerId, category)),
        }
      }),
    }
  })

  const named = takes({ body: { category: z.enum(categories) } })
  app.post(`${RADAR}/channel/follow`, named, (request) => {
    const { userId } = accounts.session(request)
    db.prepare('insert or ignore into channel_follows (user_id, category) values (?, ?)').run(
      userId,
      request.body.category,
    )
    return { ok: true }
  })
  app.delete(`${RADAR}/channel/follow`, named, (request) => {
    const { userId } = accounts.session(request)
    db.prepare('delete from channel_follows where user_id = ? and category = ?').run(
      userId,
      request.body.category,
    )
    return { ok: true }
  })

  book.onTrade((trade) => {
    const { user_id, symbol } = trade
    const trader = traders.find(({ id }) => MIRROR + id === user_id)
    if (!trader) return
    const now = Date.now()
    const waiting = db
      .prepare('select user_id as userId from channel_follows where category = ? and told_at < ?')
      .all(trader.category, now - PAUSE_MS) as { userId: number }[]
    for (const { userId } of waiting) {
      db.prepare('update channel_follows set told_at = ? where user_id = ? and category = ?').run(
        now,
        userId,
        trader.category,
      )
      news.add(userId, {
        box: 'notice',
        kind: 'social_alert',
        category: 'feed',
        title: titles[trader.category],
        body: deedOf(trade).sentence,
        values: { name: trader.name, symbol },
        data: { handle: people.person(user_id).handle },
      })
    }
  })
}
