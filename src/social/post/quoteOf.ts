/*
 * Condenses a post into the quote that a repost carries. Kind and ref are what PostCard later uses
 * to open the original.
 */
import type { Post, PostQuote } from '../../api/social'
import type { LangCode } from '../../i18n/i18n'
import { nameOf } from '../feed/nameOf'
import { narrateText } from '../feed/narration'

/** What a repost shows of the post. */
export function quoteOf(post: Post, lang: LangCode): PostQuote {
  const { id, kind, symbol, side, usdValue, realizedPnlUsd } = post
  // A trade with a symbol is quoted as a generated sentence in the given language, otherwise the
  // post's own text is used, or an empty one.
  const isTrade = kind === 'trade' && !!symbol
  return {
    kind: 'post',
    ref: id,
    symbol,
    author: nameOf(post.author),
    text: isTrade
      ? narrateText({ id, symbol, side, sizeUsd: usdValue, pnlUsd: realizedPnlUsd }, lang)
      : (post.text ?? ''),
  }
}
