/*
 * Returns a function that opens the compose screen with a preview of the post, provided that the
 * user is logged in. The preview travels in the navigation parameters, so that screen can show the
 * quote without loading the post.
 */
import { requireLogin } from '../../account/requireLogin'
import type { Post } from '../../api/social'
import { useT } from '../../i18n/i18n'
import { useStack } from '../../navigation/useStack'
import { narrateText } from './describeTrade'
import { nameOf } from './nameOf'

/** Opens the screen for a repost. */
export function useRepost() {
  const t = useT()
  const { navigate } = useStack()
  return (post: Post) => {
    if (!requireLogin()) return
    const { id, kind, symbol, tradeEventId } = post
    const isTrade = kind === 'trade' && !!symbol
    // The sentence is told with the trade event's ID instead of the post's. For other posts this
    // is false and gets filtered out below.
    const sentence = isTrade && narrateText({ ...post, id: tradeEventId }, t)
    const text = [sentence, post.text].filter(Boolean).join('\n')
    const preview = { kind: 'post', ref: id, symbol, author: nameOf(post.author), text } as const
    navigate('Compose', { repost: { kind: 'post', id, preview } })
  }
}
