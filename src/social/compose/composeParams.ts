import type { PostQuote } from '../../api/social'
import type { AttachedTrade } from './attachment'

/** What a new post can begin with: one of the user's own trades, or something to repost. */
export type ComposeParams = {
  prefill?: AttachedTrade
  repost?: {
    id: number
    preview: PostQuote
  } & (
    | { kind: 'post' }
    | {
        kind: 'signal'
        /** What the service keeps of the signal, which will not last. */
        snapshot: { symbol?: string; tokenKey?: string; quoteAuthor?: string; quoteText: string }
      }
  )
}
