import type { Database } from '../db'
import type { Place } from './pages'
import { IS_PUBLIC } from './visibility'

export type PostRow = Place & {
  user_id: number
  kind: 'trade' | 'thesis' | 'official' | 'live'
  text: string
  trade_id: number | null
  token_key: string | null
  symbol: string | null
  side: string | null
  quote_kind: 'post' | 'signal' | null
  quote_id: number | null
  redpacket_id: number | null
  live_code: string | null
}

type NewPost = Partial<Omit<PostRow, 'id'>> & Pick<PostRow, 'user_id' | 'kind'>

/**
 * Puts something into the feed and answers its id. A live room that is announced needs its
 * `live_code`, and its title as the text.
 */
export const addPost = (db: Database, post: NewPost): number =>
  db.insert<PostRow>('posts', { text: '', at: Date.now(), ...post }).id

/**
 * Puts a user's words about an own trade into the one post that the trade has, where its likes and
 * comments are, and brings it to the top. Words that stand there already stay: more of them make a
 * post that quotes it.
 */
export function addNote(
  db: Database,
  { user_id, trade_id, text, redpacket_id = null }: NewPost & { trade_id: number; text: string },
): number {
  const own = db.row<{ id: number; text: string }>`select id, text from posts
    where trade_id = ${trade_id}`
  if (!own) return addPost(db, { user_id, kind: 'trade', trade_id, text, redpacket_id })
  if (own.text) {
    const quote = { quote_kind: 'post', quote_id: own.id } as const
    return addPost(db, { user_id, kind: 'thesis', text, redpacket_id, ...quote })
  }
  db.run`update posts set text = ${text}, redpacket_id = ${redpacket_id}, at = ${Date.now()}
    where id = ${own.id}`
  return own.id
}

/**
 * Trades make posts without a word, which depend on what their owner lets others see. The post of a live
 * room that was closed to strangers since would give them its code.
 */
export const IS_READABLE = `(trade_id is null or text <> '' or exists (
  select 1 from shared_trades where shared_trades.id = trade_id and ${IS_PUBLIC}))
  and (live_code is null or not exists (
    select 1 from live_rooms where code = live_code and joinMode = 'private'))`
