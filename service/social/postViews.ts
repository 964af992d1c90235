/*
 * Turns stored posts into the form one reader gets, combining the row with its trade, quoted
 * original, live room and reaction counts. A single post goes through find, which enforces
 * visibility and blocks, and then through view. Because view checks no access itself, rows from
 * other queries must already be filtered by IS_READABLE and isApart. The reader made by readerAt
 * runs through these steps: its ID decides about blocks, its language about the wording.
 */
import type { FastifyRequest } from 'fastify'
import type { Post } from '../../src/api/social'
import { narrateText, tradeOf } from '../../src/social/kit/describeTrade'
import type { Service } from '../context'
import { ServiceError } from '../errors'
import { inLanguage, type LangCode, readerLanguage } from '../language'
import { readerOf } from './people'
import { IS_READABLE, type PostRow } from './postRows'
import type { Reactions } from './reactions'
import type { TradeBook } from './tradeBook'
import { sharedFields, signalFields } from './visibility'

type Reader = { readerId: number | null; lang: LangCode }

const noPost = () => new ServiceError(404, '内容不存在或已删除', 'NO_POST')

/** Converts posts to the form that a reader gets. */
export function postViews(service: Service, book: TradeBook, marks: Reactions) {
  const { db, people } = service

  const isApart = (readerId: number | null, userId: number) =>
    readerId !== null && people.hasBlock(readerId, userId)

  // Shared by find and quotedPost, so a quote can't show a post that is hidden when opened
  // directly. The condition knows no reader, so both check blocks separately.
  const readPost = db.prepare(`select * from posts where id = ? and ${IS_READABLE}`)

  /** Returns a post, or throws if the reader may not see it. */
  function find(id: number, readerId: number | null): PostRow {
    const row = readPost.get(id) as PostRow | undefined
    // Missing, hidden and blocked posts give the same error, so the answer doesn't tell which it
    // was.
    if (!row || isApart(readerId, row.user_id)) throw noPost()
    return row
  }

  const nameOf = (userId: number) => {
    const { displayName, handle } = people.person(userId)
    return displayName?.trim() || `@${handle}`
  }

  const textOf = ({ kind, text }: PostRow, { lang }: Reader) =>
    kind === 'official' ? inLanguage(text, lang) : text

  /** Returns the original of a repost, as far as the reader may see it. */
  function quoteOf({ quote_kind: kind, quote_id: id }: PostRow, reader: Reader) {
    if (!kind || !id) return undefined
    const quoted = kind === 'signal' ? quotedSignal(id, reader) : quotedPost(id, reader)
    // A null ref tells the client that there was an original, but this reader can't get it.
    // Spreading null adds nothing, so the result is then just the kind and the null ref.
    return { kind, ref: quoted ? id : null, ...quoted }
  }

  function quotedSignal(id: number, { lang }: Reader) {
    const trade = book.find(id)
    if (!trade) return null
    const text = narrateText(tradeOf(signalFields(trade)), (text) => inLanguage(text, lang))
    return { author: nameOf(trade.user_id), text, symbol: trade.symbol }
  }

  function quotedPost(id: number, reader: Reader) {
    const post = readPost.get(id) as PostRow | undefined
    if (!post || isApart(reader.readerId, post.user_id)) return null
    const trade = post.trade_id ? book.find(post.trade_id) : null
    const sharedTrade = trade && sharedFields(trade)
    // Stays null without a trade. The filter below then drops it, so the text has no empty first
    // line.
    const sentence =
      sharedTrade &&
      narrateText({ ...sharedTrade, id: trade.id }, (text) => inLanguage(text, reader.lang))
    return {
      author: nameOf(post.user_id),
      text: [sentence, textOf(post, reader)].filter(Boolean).join('\n'),
      symbol: sharedTrade?.symbol ?? post.symbol ?? undefined,
    }
  }

  function liveOf({ live_code: code }: PostRow) {
    if (!code) return undefined
    const room = service.rooms.byCode(code)
    // A room that no longer exists counts as ended.
    return { code, ended: room?.status !== 'live' }
  }

  function view(row: PostRow, reader: Reader): Post {
    // The trade's shared fields are spread after the row's own, so its symbol replaces the one in
    // the row.
    const trade = row.trade_id ? book.find(row.trade_id) : null
    return {
      id: row.id,
      kind: row.kind,
      author: people.person(row.user_id),
      text: textOf(row, reader),
      symbol: row.symbol ?? undefined,
      side: row.side ?? undefined,
      tokenKey: row.token_key ?? undefined,
      // The author sees the same values as everybody else.
      ...(trade && { ...sharedFields(trade), tradeEventId: trade.id }),
      quote: quoteOf(row, reader),
      redpacketId: row.redpacket_id,
      live: liveOf(row),
      ...marks.counts(row.id, reader.readerId),
      createdAt: new Date(row.at).toISOString(),
    }
  }

  return {
    find,
    nameOf,
    isApart,
    view,
    readerAt: (request: FastifyRequest): Reader => ({
      readerId: readerOf(service, request),
      lang: readerLanguage(request.headers),
    }),
  }
}
