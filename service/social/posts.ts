/*
 * Registers the routes for reading the feed and for writing, liking, commenting on and reposting
 * posts, and creates posts for trades and announcements. Handlers that act on an existing post
 * load it with find first, so nobody can react to a post they may not see. New posts, comments and
 * reposts are written inside once, keyed by action, user and client ID, and their notices are sent
 * in the same callback. Responses are built by view or from the current reaction counts.
 */
import { z } from 'zod'
import type { Service } from '../context'
import { ServiceError } from '../errors'
import { id, maybe, text } from '../fields'
import { clientId } from '../idempotency'
import { takes } from '../requests'
import type { Notices } from '../wallet/notices'
import { announcements } from './announcements'
import { pageOf, pages, place } from './pages'
import { SOCIAL } from './people'
import { addNote, addPost, IS_READABLE, type PostRow } from './postRows'
import { postViews } from './postViews'
import { OFFICIAL } from './profileStore'
import { onComment, onLike, reactions } from './reactions'
import { MIRROR } from './tables'
import { findKey } from './tokenKeys'
import type { TradeBook } from './tradeBook'
import { isPublic } from './visibility'
import { words } from './words'

const MAX_TEXT = 2000

const byId = takes({ params: { id } })

/** The feed: trades, opinions, announcements and live rooms, with likes and comments. */
export function posts(service: Service, news: Notices, book: TradeBook) {
  const { app, db, accounts, people, once } = service
  // Reposts by other users can outlive their original. Their quote then has a null ref.
  accounts.onDelete((userId) => db.run`delete from posts where user_id = ${userId}`)
  const marks = reactions(service, 'post')
  const { find, nameOf, isApart, view, readerAt } = postViews(service, book, marks)

  book.onTrade(({ id, user_id, at }) => {
    // The trader may already have written a post about this trade.
    if (db.row`select 1 from posts where trade_id = ${id}`) return
    // Passes the time of the trade, which replaces the default of the current time, so a trade
    // recorded late is still sorted by when it happened.
    addPost(db, { user_id, kind: 'trade', trade_id: id, at })
  })

  app.addHook('onReady', async () => {
    const userId = people.idOf(OFFICIAL)
    // One official post is enough to skip this, so a restart doesn't add the announcements again.
    if (!userId || db.row`select 1 from posts where kind = 'official'`) return
    const now = Date.now()
    // The first announcement is the newest. The third, with index 2, is dated 180 minutes back.
    announcements.forEach((text, index) => {
      // Time between the announcements, so that other posts appear between them.
      addPost(db, { user_id: userId, kind: 'official', text, at: now - index * 90 * 60_000 })
    })
  })

  const feed = takes({ query: { ...pages, after: maybe(place), scope: maybe(text()) } })
  app.get(`${SOCIAL}/feed`, feed, (request) => {
    const { scope, limit, cursor, after } = request.query
    const reader = readerAt(request)
    const { readerId } = reader
    // Without a lower bound, zeros let all posts through.
    const newerThan = after ?? { at: 0, id: 0 }
    // Trades of tracked traders appear only in the feeds of their followers, because there are too many.
    const chosen =
      scope === 'following'
        ? `(user_id = :readerId or exists (
             select 1 from follows where user_id = :readerId and followed_id = posts.user_id))`
        : `user_id < ${MIRROR}`
    // Comparing time and ID as a pair matches the sort order, so posts of the same millisecond are
    // neither skipped nor repeated. After the cursor (1000, 7), the posts (1000, 6) and (999, 50)
    // follow, but not (1000, 8). Posts that the reader has reported are left out.
    const read = db.prepare(
      `select * from posts where (at, id) < (:at, :id) and (at, id) > (:fromAt, :fromId)
       and ${chosen} and ${IS_READABLE} and not exists (select 1 from social_reports
         where target_type = 'post' and target_id = posts.id and user_id = :readerId)
       order by at desc, id desc limit :count`,
    )
    const page = pageOf({
      cursor,
      limit,
      read: ({ at, id }, count) => {
        const from = { fromAt: newerThan.at, fromId: newerThan.id }
        // ID 0 stands for a reader who isn't signed in.
        return read.all({ at, id, ...from, count, readerId: readerId ?? 0 }) as PostRow[]
      },
      isShown: (row) => !isApart(readerId, row.user_id),
    })
    const { rows, ...places } = page
    return { list: rows.map((row) => view(row, reader)), ...places }
  })

  app.get(`${SOCIAL}/post/:id`, byId, (request) => {
    const reader = readerAt(request)
    const row = find(request.params.id, reader.readerId)
    return { post: view(row, reader), comments: marks.comments(row.id, reader.readerId) }
  })

  /** Returns the trade for a new post. It has to belong to the user. */
  function ownTrade(id: number | undefined, userId: number) {
    if (id === undefined) return null
    const trade = book.find(id)
    // Also catches an unknown trade, whose user_id is undefined here, so both cases give the same
    // error.
    if (trade?.user_id !== userId) throw new ServiceError(404, '成交不存在', 'NO_TRADE')
    return trade
  }

  /** Only the sender can attach a red packet, because readers of the post can claim from it. */
  function ownPacket(id: number, userId: number): number {
    // A packet made for another scene is refused like one that doesn't exist.
    const isOwn = db.row`select 1 from packets where id = ${id} and senderId = ${userId}
      and scene = 'feed'`
    if (!isOwn) throw new ServiceError(404, '红包不存在', 'NO_PACKET')
    if (!service.packets.card(id)) {
      throw new ServiceError(409, '附加的红包已经结束,请先移除它再发布', 'PACKET_OVER')
    }
    return id
  }

  const newPost = takes({
    body: {
      text: words(MAX_TEXT, 60),
      clientId,
      tradeEventId: maybe(id),
      redpacketId: maybe(id),
      tokenKey: maybe(text()),
      symbol: maybe(text(20)),
      side: maybe(z.enum(['buy', 'sell'])),
    },
  })
  app.post(`${SOCIAL}/post`, newPost, (request) => {
    const { userId } = accounts.session(request)
    const { text, clientId, tradeEventId, redpacketId, tokenKey, symbol, side } = request.body
    // A post needs a text, while a repost may go without one.
    if (!text) throw new ServiceError(400, '请输入内容', 'NO_TEXT')
    const trade = ownTrade(tradeEventId, userId)
    // An attached trade takes precedence: the token, symbol and side from the request are then
    // ignored, because view takes these details from the trade.
    const token = trade || !tokenKey ? null : findKey(tokenKey)
    return once({ what: 'post', by: userId, name: clientId }, () => {
      // Checked inside the callback, so a request that once answers without calling it can't fail
      // because the packet has ended in the meantime.
      const packetId = redpacketId ? ownPacket(redpacketId, userId) : null
      const post = { user_id: userId, kind: 'thesis', text, redpacket_id: packetId } as const
      if (trade) {
        // The kind 'thesis' has no effect here, because addNote chooses the kind itself. The
        // returned ID may be that of the existing post about the trade.
        const id = addNote(db, { ...post, trade_id: trade.id })
        // A post with a text is readable whatever the trader's privacy settings are, so its trade
        // has to be disclosed too.
        if (!isPublic(trade)) book.disclose(trade.id)
        return { id }
      }
      // The symbol of a known token wins over the one sent. If the key is unknown, the key is
      // stored as null and a sent "btc" is kept as "BTC".
      const id = addPost(db, {
        ...post,
        token_key: token?.key ?? null,
        symbol: token?.symbol ?? symbol?.toUpperCase() ?? null,
        side: side ?? null,
      })
      return { id }
    })
  })

  function notify(
    row: PostRow,
    userId: number,
    notice: { kind: string; title: string; body?: string },
  ) {
    // Tracked traders have posts but no account, so there is nobody to notify. Users get no
    // notices about their own actions either.
    const hasInbox = db.row`select 1 from users where id = ${row.user_id}`
    if (row.user_id === userId || !hasInbox) return
    // The name and the user's text travel in values, and title and body only hold placeholders for
    // them. An absent or empty body stays as it is.
    news.add(row.user_id, {
      ...notice,
      from: userId,
      box: 'social',
      category: 'social',
      values: { name: nameOf(userId), text: notice.body ?? '' },
      body: notice.body && '{text}',
      data: { postId: row.id },
      linkUrl: `post:${row.id}`,
    })
  }

  app.post(`${SOCIAL}/post/:id/like`, onLike, (request) => {
    const { userId } = accounts.session(request)
    const row = find(request.params.id, userId)
    // Only an explicit false removes the like. A request without the field adds one.
    const isFirst = marks.like(row.id, userId, request.body.on !== false)
    if (isFirst) notify(row, userId, { kind: 'social_like', title: '{name} 赞了你的动态' })
    return marks.counts(row.id, userId)
  })

  app.post(`${SOCIAL}/post/:id/comment`, onComment, (request) => {
    const { userId } = accounts.session(request)
    const row = find(request.params.id, userId)
    const { text: body, clientId: name } = request.body
    once({ what: 'comment', by: userId, name }, () => {
      notify(row, userId, { kind: 'social_comment', title: '{name} 评论了你的动态', body })
      return marks.comment(row.id, userId, body)
    })
    // Counted after the callback, so the response includes the new comment.
    return marks.counts(row.id, userId)
  })

  const repost = takes({ params: { id }, body: { text: maybe(words(MAX_TEXT, 60)), clientId } })
  app.post(`${SOCIAL}/post/:id/repost`, repost, (request) => {
    const { userId } = accounts.session(request)
    const row = find(request.params.id, userId)
    const { text = '', clientId } = request.body
    // A repost without a text counts for its original.
    const isEcho = !row.text && row.quote_id
    return once({ what: 'repost', by: userId, name: clientId }, () => {
      notify(row, userId, { kind: 'social_repost', title: '{name} 转发了你的动态', body: text })
      // If post 12 is a repost of post 5 without a text, reposting 12 stores 5 as the original.
      // The kind is copied along with the ID, because the original may be a signal instead of a
      // post.
      const id = addPost(db, {
        user_id: userId,
        kind: 'thesis',
        text,
        quote_kind: isEcho ? row.quote_kind : 'post',
        quote_id: isEcho ? row.quote_id : row.id,
      })
      return { id }
    })
  })
}
