import type { PostQuote } from '../../api/social'
import type { AttachedTrade } from './attachment'

/** The initial content of a new post: one of the user's trades, or a post or signal to repost. */
export type ComposeParams = {
  prefill?: AttachedTrade
  repost?: {
    id: number
    preview: PostQuote
  } & (
    | { kind: 'post' }
    | {
        kind: 'signal'
        /** Stored with the repost, because signals are deleted later. */
        snapshot: { symbol?: string; tokenKey?: string; quoteAuthor?: string; quoteText: string }
      }
  )
}
