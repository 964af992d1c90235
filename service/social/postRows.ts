import type { Database } from '../db'
import type { Place } from './pages'
import { IS_PUBLIC } from './tradeBook'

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

const nothing = {
  text: '',
  trade_id: null,
  token_key: null,
  symbol: null,
  side: null,
  quote_kind: null,
  quote_id: null,
  redpacket_id: null,
  live_code: null,
}

type NewPost = Partial<Omit<PostRow, 'id'>> & Pick<PostRow, 'user_id' | 'kind'>

/**
 * Puts something into the feed and answers its id. A live room that is announced needs its
 * `live_code`, and its title as the text.
 */
export function addPost(db: Database, post: NewPost): number {
  const { lastInsertRowid } = db
    .prepare(
      `insert into posts values
       (null, :user_id, :kind, :text, :trade_id, :token_key, :symbol, :side, :quote_kind,
        :quote_id, :redpacket_id, :live_code, :at)`,
    )
    .run({ ...nothing, at: Date.now(), ...post })
  return Number(lastInsertRowid)
}

const REPEAT_MS = 60_000

/**
 * The same for what a user writes. Sent again, as when the answer to the first try was lost, it
 * stays one post.
 */
export function writePost(db: Database, post: NewPost): number {
  const { user_id, text, trade_id, quote_kind, quote_id, redpacket_id } = { ...nothing, ...post }
  const earlier = db
    .prepare(
      `select id from posts where at > ? and user_id = ? and text = ? and trade_id is ?
       and quote_kind is ? and quote_id is ? and redpacket_id is ?`,
    )
    .get(Date.now() - REPEAT_MS, user_id, text, trade_id, quote_kind, quote_id, redpacket_id) as
    | { id: number }
    | undefined
  return earlier?.id ?? addPost(db, post)
}

/** Trades make posts without a word, which depend on what their owner lets others see. */
const unlessWordless = (isShared: string) => `(trade_id is null or text <> '' or exists (
  select 1 from shared_trades where shared_trades.id = trade_id and ${isShared}))`

export const IS_READABLE = unlessWordless(IS_PUBLIC)
/** Once the owner wrote about a trade, the feed has no need of the wordless post. */
export const IS_LISTED = unlessWordless("holdings <> 'none' and not told")
