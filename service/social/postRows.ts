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
 * Adds a post and returns its ID. The announcement of a live room needs `live_code`, and the room's title as
 * text.
 */
export const addPost = (db: Database, post: NewPost): number =>
  db.insert<PostRow>('posts', { text: '', at: Date.now(), ...post }).id

/**
 * Adds the user's text to the post of their trade, which keeps its likes and comments and moves to the top.
 * If the post already has a text, creates a new post that quotes it.
 */
export function addNote(
  db: Database,
  { user_id, trade_id, text, redpacket_id = null }: NewPost & { trade_id: number; text: string },
): number {
  const ownPost = db.row<{ id: number; text: string }>`select id, text from posts
    where trade_id = ${trade_id}`
  if (!ownPost) return addPost(db, { user_id, kind: 'trade', trade_id, text, redpacket_id })
  if (ownPost.text) {
    const quote = { quote_kind: 'post', quote_id: ownPost.id } as const
    return addPost(db, { user_id, kind: 'thesis', text, redpacket_id, ...quote })
  }
  db.run`update posts set text = ${text}, redpacket_id = ${redpacket_id}, at = ${Date.now()}
    where id = ${ownPost.id}`
  return ownPost.id
}

/**
 * Condition for posts that everybody may see. Trades without a text depend on the trader's privacy settings.
 * Posts about private live rooms are hidden, because they contain the room's code.
 */
export const IS_READABLE = `(trade_id is null or text <> '' or exists (
  select 1 from shared_trades where shared_trades.id = trade_id and ${IS_PUBLIC}))
  and (live_code is null or not exists (
    select 1 from live_rooms where code = live_code and joinMode = 'private'))`
