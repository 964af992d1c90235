import { requireLogin } from '../../account/requireLogin'
import type { Post } from '../../api/social'
import { useStack } from '../../navigation/useStack'
import { narrateText } from './describeTrade'
import { nameOf } from './nameOf'
import { useLang } from './useLang'

/** Passes a post on, with room for a word about it. */
export function useRepost() {
  const lang = useLang()
  const { navigate } = useStack()
  return (post: Post) => {
    if (!requireLogin()) return
    const { id, kind, symbol, tradeEventId } = post
    const isTrade = kind === 'trade' && !!symbol
    const sentence = isTrade && narrateText({ ...post, id: tradeEventId }, lang)
    const text = [sentence, post.text].filter(Boolean).join('\n')
    const preview = { kind: 'post', ref: id, symbol, author: nameOf(post.author), text } as const
    navigate('Compose', { repost: { kind: 'post', id, preview } })
  }
}
