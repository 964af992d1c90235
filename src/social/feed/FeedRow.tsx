import { useNavigation } from '@react-navigation/native'
import { memo } from 'react'
import { requireLogin } from '../../account/requireLogin'
import type { Post } from '../../api/social'
import { tokenDetailTarget } from '../../chains/tokenKeys'
import type { LangCode } from '../../i18n/i18n'
import { InteractionBar } from '../kit/InteractionBar'
import { quoteOf } from '../kit/quoteOf'
import { useFeed } from '../kit/useFeed'
import { LivePostCard } from './LivePostCard'
import { OfficialHero } from './OfficialHero'
import { PostTradeRow } from './PostTradeRow'
import { ThesisCard } from './ThesisCard'
import { liveCodeOf, useStrips } from './useStrips'

type Props = { post: Post; lang: LangCode }

/** A post of the feed in the form that suits it, and where its parts lead. */
export const FeedRow = memo(function FeedRow({ post, lang }: Props) {
  const { navigate } = useNavigation()
  const { id, kind, author, live, tokenKey, symbol, chain } = post
  const liveCode = useStrips(({ rooms }) => liveCodeOf(rooms, author.userId))

  const onOpen = () => navigate('PostDetail', { id })
  const onAuthor = () => navigate('Profile', { handle: author.handle })
  const onLike = () => {
    if (requireLogin()) void useFeed.getState().like(post)
  }
  const openRoom = (code: string) => navigate('LiveRoom', { code })

  if (kind === 'live' && live?.code) {
    return <LivePostCard post={post} onOpen={() => openRoom(live.code)} onAuthor={onAuthor} />
  }
  if (kind === 'official') return <OfficialHero post={post} onOpen={onOpen} onLike={onLike} />

  const token = tokenDetailTarget(tokenKey, symbol, { chain: chain || undefined })
  function repost() {
    if (!requireLogin()) return
    navigate('Compose', { repost: { kind: 'post', id, preview: quoteOf(post, lang) } })
  }
  const shared = {
    reactions: <InteractionBar {...post} onLike={onLike} onComment={onOpen} onRepost={repost} />,
    onOpen,
    onAuthor,
    onToken: token ? () => navigate('TokenDetail', token) : undefined,
    onLive: liveCode ? () => openRoom(liveCode) : undefined,
  }
  return kind === 'thesis' ? (
    <ThesisCard post={post} {...shared} />
  ) : (
    <PostTradeRow post={post} lang={lang} {...shared} />
  )
})
