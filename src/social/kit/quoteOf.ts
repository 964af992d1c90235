/*
 * Turns a post into the quote that a repost shows. A trade with a symbol gets its sentence, told
 * with the trade event's ID in place of the post's, on a line above the post's text.
 */
import type { Post, PostQuote } from '../../api/social'
import type { LangCode } from '../../i18n/i18n'
import { nameOf } from './nameOf'
import { plainText, tellTrade } from './tellTrade'

/** What a repost shows of the post. */
export function quoteOf(post: Post, lang: LangCode): PostQuote {
  const { id, kind, symbol, tradeEventId } = post
  const isTrade = kind === 'trade' && !!symbol
  return {
    kind: 'post',
    ref: id,
    symbol,
    author: nameOf(post.author),
    text: [isTrade && plainText(tellTrade({ ...post, id: tradeEventId }, lang)), post.text]
      .filter(Boolean)
      .join('\n'),
  }
}
