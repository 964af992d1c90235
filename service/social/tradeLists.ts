/*
 * Serves two routes that page through trades, newest first: one for a token, one for a profile.
 * Each builds an SQL condition with named values and hands it to a shared function, which adds the
 * privacy rules, reads the page and turns its rows into answers. What a row reveals depends on
 * whether the reader made the trade.
 */
import { z } from 'zod'
import type { SocialTrade } from '../../src/api/social'
import type { Service } from '../context'
import { maybe, text } from '../fields'
import { takes } from '../requests'
import { pageOf, pages } from './pages'
import { readerOf, SOCIAL } from './people'
import { findKey } from './tokenKeys'
import type { TradeRow } from './tradeBook'
import { IS_PUBLIC, ownFields, sharedFields } from './visibility'

/** Lists the trades of a token or a user. */
export function tradeLists(service: Service) {
  const { app, db, people } = service

  /** Returns a page of the matching trades that the reader may see. */
  function listed(
    { cursor, limit }: z.output<z.ZodObject<typeof pages>>,
    readerId: number | null,
    condition: string,
    values: Record<string, string | number>,
  ) {
    // `condition` becomes part of the SQL, so it must be fixed text, with request data passed in
    // `values`. The time limit applies only to other people's trades; readers find their own at
    // once.
    const read = db.prepare(
      `select * from shared_trades where (at, id) < (:at, :id) and ${condition}
       and (${IS_PUBLIC} and at <= :now or user_id = :readerId) order by at desc, id desc limit :count`,
    )
    const page = pageOf({
      cursor,
      limit,
      read: ({ at, id }, count) =>
        read.all({
          ...values,
          at,
          id,
          count,
          readerId: readerId ?? 0,
          now: Date.now(),
        }) as TradeRow[],
      isShown: ({ user_id }) => readerId === null || !people.hasBlock(readerId, user_id),
    })
    return {
      list: page.rows.map((trade): SocialTrade => {
        // Traders get exact fields and the exact time, plus `shared` with what others see. A trade
        // made at 12:01 by an ordinary user shows 12:05 to others.
        const isOwn = trade.user_id === readerId
        return {
          id: trade.id,
          author: people.person(trade.user_id),
          ...(isOwn ? { ...ownFields(trade), shared: sharedFields(trade) } : sharedFields(trade)),
          blockTime: new Date((isOwn && trade.done_at) || trade.at).toISOString(),
        }
      }),
      nextCursor: page.nextCursor,
    }
  }

  const ofToken = takes({ params: { key: text() }, query: pages })
  // A key that isn't found gives an empty page, not an error.
  app.get(`${SOCIAL}/token/:key/trades`, ofToken, (request) => {
    const tokenKey = findKey(request.params.key)?.key
    if (!tokenKey) return { list: [], nextCursor: null }
    const condition = 'token_key = :tokenKey collate nocase'
    return listed(request.query, readerOf(service, request), condition, { tokenKey })
  })

  app.get(
    `${SOCIAL}/profile/:handle/trades`,
    takes({
      params: { handle: text() },
      query: { ...pages, filter: maybe(z.enum(['all', 'token', 'perp'])) },
    }),
    (request) => {
      // An unknown handle searches for user 0 instead of failing.
      const userId = people.idOf(request.params.handle) ?? 0
      const { filter = 'all' } = request.query
      const condition = "user_id = :userId and is_main and (:filter = 'all' or kind = :filter)"
      return listed(request.query, readerOf(service, request), condition, { userId, filter })
    },
  )
}
