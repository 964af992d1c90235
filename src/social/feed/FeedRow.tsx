/*
 * Turns one post into a row by its kind: an official post becomes an OfficialHero, a live post
 * with a room code leads into the room, a thesis shows its text and quote, and the rest are drawn
 * as trades. The handlers are built before the branches and shared by them, so opening and liking
 * work alike wherever a layout offers them. Likes go through the useFeed store.
 */
import { memo } from 'react'
import { StyleSheet, View } from 'react-native'
import { requireLogin } from '../../account/requireLogin'
import type { Post } from '../../api/social'
import { useT } from '../../i18n/i18n'
import { useStack } from '../../navigation/useStack'
import { Text } from '../../ui/Text'
import { color, inRow } from '../../ui/theme'
import { FeedItem, FeedText, LIVE_RED } from '../kit/FeedItem'
import { InteractionBar } from '../kit/InteractionBar'
import { QuoteCard } from '../kit/QuoteCard'
import { useFeed } from '../kit/useFeed'
import { useRepost } from '../kit/useRepost'
import { useTokenLink } from '../kit/useTokenLink'
import { OfficialHero } from './OfficialHero'
import { PostTradeRow } from './PostTradeRow'
import { SymbolChip } from './SymbolChip'
import { liveCodeOf, useStrips } from './useStrips'

/** Longer posts are cut. Their own page shows the whole text. */
const MAX_LINES = 10

/** Shows a post in the layout for its kind. */
export const FeedRow = memo(function FeedRow({ post }: { post: Post }) {
  // The hooks all stand above the first return, because React needs the same hooks in the same
  // order when a recycled row gets a post of another kind.
  const t = useT()
  const { navigate } = useStack()
  const repost = useRepost()
  const onToken = useTokenLink()(post)
  const { id, kind, author, live } = post
  const liveCode = useStrips(({ rooms }) => liveCodeOf(rooms, author.userId))

  const onOpen = () => navigate('PostDetail', { id })
  const onLike = () => {
    // No like is sent unless requireLogin returns true.
    if (requireLogin()) void useFeed.getState().like(post)
  }
  const openRoom = (code: string) => navigate('LiveRoom', { code })

  if (kind === 'official') return <OfficialHero post={post} onOpen={onOpen} onLike={onLike} />

  const shared = {
    author,
    time: post.createdAt,
    hasPacket: !!post.redpacketId,
    onAuthor: () => navigate('Profile', { handle: author.handle }),
  }
  if (kind === 'live' && live?.code) {
    // Undefined once the room has ended. That one value then switches off the tap on the row and
    // the avatar, drops the enter button and picks the muted tag.
    const enter = live.ended ? undefined : () => openRoom(live.code)
    const [tag, tagColor] = enter ? [t('正在直播'), LIVE_RED] : [t('直播已结束'), color.muted]
    return (
      <FeedItem {...shared} tag={tag} tagColor={tagColor} onOpen={enter} onLive={enter}>
        <View style={styles.live}>
          <FeedText lines={2} text={post.text || t('直播')} />
          {enter && <Text style={styles.enter}>{t('进入')}</Text>}
        </View>
      </FeedItem>
    )
  }

  // liveCode comes from the rooms in useStrips, not from the post, so a trade or thesis also leads
  // to its author's room while one is listed there.
  const on = { onOpen, onLive: liveCode ? () => openRoom(liveCode) : undefined }
  const reactions = (
    <InteractionBar {...post} onLike={onLike} onComment={onOpen} onRepost={() => repost(post)} />
  )
  if (kind !== 'thesis') {
    return (
      <PostTradeRow {...shared} {...on} trade={post} onToken={onToken}>
        {reactions}
      </PostTradeRow>
    )
  }
  return (
    <FeedItem {...shared} {...on} tag={t('观点')} tagColor={color.blueInk}>
      {!!post.symbol && <SymbolChip {...post} onPress={onToken} />}
      <FeedText lines={MAX_LINES} text={post.text} />
      {post.quote && <QuoteCard quote={post.quote} />}
      {reactions}
    </FeedItem>
  )
})

const styles = StyleSheet.create({
  live: { ...inRow, justifyContent: 'space-between', gap: 10 },
  enter: {
    flexShrink: 0,
    paddingHorizontal: 14,
    paddingVertical: 5,
    borderRadius: 14,
    overflow: 'hidden',
    backgroundColor: LIVE_RED,
    color: '#fff',
    fontSize: 13,
    fontWeight: '700',
  },
})
