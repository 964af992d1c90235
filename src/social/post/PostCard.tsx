/*
 * Renders one post as a card: author, text or trade narration, quoted post, red packet, live bar
 * and the buttons below. The kind of the post and the fields it carries decide which parts appear.
 * Likes and comments go back to the caller through callbacks, while reposting, moderation and
 * navigation are handled here. The small components further down each draw one of the optional
 * parts.
 */
import { Pressable, StyleSheet, View } from 'react-native'
import { useSession } from '../../account/session'
import type { Post } from '../../api/social'
import { timeAgo } from '../../format/times'
import { useT } from '../../i18n/i18n'
import { useStack } from '../../navigation/useStack'
import { PostRedpacket } from '../../redpacket/packets/PostRedpacket'
import { usePerpSheet } from '../../trade/perp/usePerpSheet'
import { Icon } from '../../ui/Icon'
import { IconButton } from '../../ui/IconButton'
import { LinkButton } from '../../ui/LinkButton'
import { PillButton } from '../../ui/PillButton'
import { Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { color, inRow, S } from '../../ui/theme'
import { useNow } from '../../ui/useNow'
import { AuthorRow } from '../kit/AuthorRow'
import { CardFrame } from '../kit/CardFrame'
import { toSharedTrade, tradeAction } from '../kit/describeTrade'
import { LIVE_RED } from '../kit/FeedItem'
import { InteractionBar } from '../kit/InteractionBar'
import { Narration } from '../kit/Narration'
import { aboutPerson } from '../kit/nameOf'
import { QuoteCard } from '../kit/QuoteCard'
import { TokenTrustChip } from '../kit/TokenTrustChip'
import { cleanSym } from '../kit/tokenTexts'
import { useModeration } from '../kit/useModeration'
import { useRepost } from '../kit/useRepost'
import { useTokenLink } from '../kit/useTokenLink'
import { PostText } from './PostText'

/**
 * The card keeps no like state of its own. The caller must pass a changed post after onLike for
 * the button to change.
 */
type Props = { post: Post; onLike: () => void; onComment: () => void }

/** A post with all its content and actions. */
export function PostCard({ post, onLike, onComment }: Props) {
  const t = useT()
  const now = useNow()
  const { goBack, push } = useStack()
  // For a signed-out visitor the id is undefined and matches no author, so the post counts as
  // someone else's and the menu button stays.
  const isOwn = useSession(({ user }) => user?.id === post.author.userId)
  // After a block or a report the post should no longer be in view, so both go back. The sheets
  // have to be rendered at the end of the card for openMore to have something to show.
  const { openMore, sheets } = useModeration({ onBlocked: goBack, onReported: goBack })
  const repost = useRepost()
  const { id, author, quote, live } = post
  const { handle } = author
  // The first call is the hook and must run on each render. The second turns this post into a
  // press handler, or into undefined if there is nothing to open.
  const onToken = useTokenLink()(post)
  // A trade without a symbol cannot be narrated. It is shown like an ordinary post, without trade
  // actions.
  const isTrade = post.kind === 'trade' && !!post.symbol

  // The loose comparison catches a missing quote as well as a null or undefined ref, but lets a
  // ref of 0 through. Quotes of any kind other than a signal open as posts.
  function openQuote() {
    if (quote?.ref == null) return
    push(quote.kind === 'signal' ? 'SignalDetail' : 'PostDetail', { id: quote.ref })
  }

  // The double negations turn an empty text or an id of 0 into false. React Native fails on a bare
  // 0 outside a Text, whereas false draws nothing. Narration receives the trade event's id in
  // place of the post's id, so the override has to follow the spread.
  return (
    <CardFrame>
      <AuthorRow
        author={author}
        sub={aboutPerson(author, timeAgo(post.createdAt, now))}
        onPress={() => push('Profile', { handle })}
        right={
          !isOwn && (
            <IconButton
              size={18}
              icon="more"
              label={t('更多')}
              onPress={() => openMore({ kind: 'post', id, handle })}
            />
          )
        }
      />

      {isTrade && <Narration trade={{ ...post, id: post.tradeEventId }} onToken={onToken} />}
      {!!post.text && <PostText text={post.text} />}
      {!isTrade && !!post.symbol && <SidedSymbol post={post} onToken={onToken} />}
      <TokenTrustChip tokenKey={post.tokenKey} />

      {quote && <QuoteCard quote={quote} onPress={openQuote} />}
      {!!post.redpacketId && <PostRedpacket id={post.redpacketId} />}
      {post.kind === 'live' && live?.code && <LiveBar {...live} />}

      {isTrade && <TradeActions post={post} isOwn={isOwn} />}
      <InteractionBar
        {...post}
        onLike={onLike}
        onComment={onComment}
        onRepost={() => repost(post)}
      />
      {sheets}
    </CardFrame>
  )
}

/** The token of an opinion, and whether the author expects a rise or a fall. */
function SidedSymbol({ post, onToken }: { post: Post; onToken?: () => void }) {
  // Without a handler the symbol is plain information: not pressable, no link role, no market
  // icon. A side other than buy or sell gets no arrow.
  return (
    <Pressable
      role={onToken && 'link'}
      disabled={!onToken}
      hitSlop={6}
      onPress={onToken}
      style={styles.symbol}
    >
      <Text style={{ fontSize: 13, fontWeight: '700' }}>{cleanSym(post.symbol)}</Text>
      {post.side === 'buy' && <Text style={{ color: color.greenInk }}>↑</Text>}
      {post.side === 'sell' && <Text style={S.red}>↓</Text>}
      {onToken && <Icon name="market" size={13} color={color.muted} />}
    </Pressable>
  )
}

/** Opens the live room of a post. */
function LiveBar({ code, ended = false }: { code: string; ended?: boolean }) {
  const t = useT()
  const { navigate } = useStack()
  // One colour serves both the dot and the label, so they turn grey together when the stream has
  // ended.
  const ink = ended ? color.muted : LIVE_RED
  // The suffix 1A is the alpha part of a hex colour, 26 of 255 or about 10 percent. This needs
  // LIVE_RED to be written as six hex digits. An ended stream keeps its bar but cannot be pressed.
  return (
    <Touch
      disabled={ended}
      onPress={() => navigate('LiveRoom', { code })}
      style={[styles.live, { backgroundColor: ended ? color.surface2 : `${LIVE_RED}1A` }]}
    >
      <View style={[styles.dot, { backgroundColor: ink }]} />
      <Text style={{ fontSize: 13, fontWeight: '600', color: ink }}>
        {t(ended ? '直播已结束' : '正在直播 · 点击进入')}
      </Text>
    </Touch>
  )
}

/** Lets the trader comment on the trade, and others copy a perpetual position. */
function TradeActions({ post, isOwn }: { post: Post; isOwn: boolean }) {
  const t = useT()
  const { navigate } = useStack()
  const { openContract, perpSheet } = usePerpSheet()
  const { tokenKey, symbol, chain, tradeEventId, side, category, action } = post
  const trade = { tokenKey, symbol, chain, side, category, action }
  // Becomes the draft for a note only if the post is the user's own and has a token, a chain and a
  // trade event. If one of them is missing, the expression ends in a falsy value and the note
  // button is left out.
  const prefill = isOwn &&
    tokenKey &&
    chain &&
    tradeEventId && { ...trade, tradeEventId, shared: toSharedTrade(post, tradeEventId) }
  // The prefix is compared in lower case, so "PERP:BTC" and "perp:btc" both count as contracts.
  const isContract = tokenKey?.toLowerCase().startsWith('perp:')
  if (!prefill && !isContract) return null
  // The empty View takes the place of the note button. With space-between a lone child would sit
  // at the left, so the placeholder keeps the contract button at the right.
  return (
    <View style={styles.actions}>
      {prefill ? (
        <LinkButton small label={t('写笔记')} onPress={() => navigate('Compose', { prefill })} />
      ) : (
        <View />
      )}
      {isContract && (
        <PillButton
          label={t('开合约')}
          onPress={() => void openContract(tokenKey, symbol, tradeAction(post).side)}
        />
      )}
      {perpSheet}
    </View>
  )
}

const styles = StyleSheet.create({
  symbol: {
    ...inRow,
    alignSelf: 'flex-start',
    gap: 5,
    paddingHorizontal: 10,
    paddingVertical: 4,
    borderRadius: 8,
    backgroundColor: color.surface2,
  },
  actions: { ...inRow, justifyContent: 'space-between' },
  live: { ...inRow, gap: 8, padding: 12, borderRadius: 10 },
  dot: { width: 8, height: 8, borderRadius: 4 },
})
