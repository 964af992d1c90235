import { Pressable, StyleSheet, View } from 'react-native'
import type { Post } from '../../api/social'
import { timeAgo } from '../../format/times'
import { type LangCode, useT } from '../../i18n/i18n'
import { PostRedpacket } from '../../redpacket/packets/PostRedpacket'
import { Icon } from '../../ui/Icon'
import { LinkButton } from '../../ui/LinkButton'
import { PillButton } from '../../ui/PillButton'
import { Text } from '../../ui/Text'
import { useTheme, useThemedStyles } from '../../ui/theme'
import { useNow } from '../../ui/useNow'
import { AuthorRow } from '../kit/AuthorRow'
import { CardFrame } from '../kit/CardFrame'
import { HeadButton } from '../kit/HeadButton'
import { InteractionBar } from '../kit/InteractionBar'
import { LiveBar } from '../kit/LiveBar'
import { makeCardStyles } from '../kit/makeCardStyles'
import { Narration } from '../kit/NarratedTrade'
import { aboutPerson } from '../kit/nameOf'
import { QuoteCard } from '../kit/QuoteCard'
import { TokenTrustChip } from '../kit/TokenTrustChip'
import { tellTrade } from '../kit/tellTrade'
import { cleanSym } from '../kit/tokenTexts'
import { PostText } from './PostText'

/** What is left out is not offered. */
type Props = {
  post: Post
  lang: LangCode
  onPress?: () => void
  onAuthor?: () => void
  onQuote?: () => void
  onLike?: () => void
  onComment?: () => void
  onRepost?: () => void
  onMore?: () => void
  onShare?: () => void
  onCopyTrade?: () => void
  onOpenContract?: () => void
  onWriteNote?: () => void
  onViewTrade?: () => void
  onToken?: () => void
}

/** A post with everything that belongs to it. */
export function PostCard({ post, lang, ...on }: Props) {
  const t = useT()
  const card = useThemedStyles(makeCardStyles)
  const now = useNow()
  const isTrade = post.kind === 'trade' && !!post.symbol

  return (
    <CardFrame onPress={on.onPress}>
      <AuthorRow
        author={post.author}
        sub={aboutPerson(post.author, timeAgo(post.createdAt, now))}
        onPress={on.onAuthor}
        right={
          <View style={card.headEnd}>
            {isTrade && on.onShare && (
              <HeadButton icon="share" label={t('分享')} onPress={on.onShare} />
            )}
            {on.onMore && <HeadButton icon="more" label={t('更多')} onPress={on.onMore} />}
          </View>
        }
      />

      {isTrade && <TradeSentence post={post} lang={lang} onToken={on.onToken} />}
      {!!post.text && <PostText text={post.text} />}
      {!isTrade && !!post.symbol && <SidedSymbol post={post} onToken={on.onToken} />}
      <TokenTrustChip tokenKey={post.tokenKey} />

      {post.quote && <QuoteCard quote={post.quote} onPress={on.onQuote} />}
      {!!post.redpacketId && <PostRedpacket id={post.redpacketId} />}
      {post.kind === 'live' && post.live?.code && <LiveBar {...post.live} />}

      {isTrade && <TradeActions {...on} />}
      {on.onViewTrade && (
        <View style={styles.end}>
          <LinkButton small label={t('查看交易')} onPress={on.onViewTrade} />
        </View>
      )}
      <InteractionBar
        likeCount={post.likeCount}
        commentCount={post.commentCount}
        repostCount={post.repostCount}
        liked={post.liked}
        onLike={on.onLike}
        onComment={on.onComment}
        onRepost={on.onRepost}
      />
    </CardFrame>
  )
}

function TradeSentence({ post, lang, onToken }: Pick<Props, 'post' | 'lang' | 'onToken'>) {
  return (
    <Narration
      segments={tellTrade({ ...post, id: post.tradeEventId }, lang)}
      onToken={onToken}
      tokenChainKey={post.chain}
      tokenAddr={post.contract}
    />
  )
}

/** The token that an opinion is about, and which way it points. */
function SidedSymbol({ post, onToken }: Pick<Props, 'post' | 'onToken'>) {
  const { color } = useTheme()
  return (
    <Pressable
      role={onToken && 'link'}
      disabled={!onToken}
      hitSlop={6}
      onPress={onToken}
      style={[styles.symbol, { backgroundColor: color.surface2 }]}
    >
      <Text style={{ fontSize: 13, fontWeight: '700', color: color.text }}>
        {cleanSym(post.symbol)}
      </Text>
      {post.side === 'buy' && <Text style={{ color: color.greenInk }}>↑</Text>}
      {post.side === 'sell' && <Text style={{ color: color.redInk }}>↓</Text>}
      {onToken && <Icon name="market" size={13} color={color.muted} />}
    </Pressable>
  )
}

type Actions = Pick<Props, 'onWriteNote' | 'onCopyTrade' | 'onOpenContract'>

function TradeActions({ onWriteNote, onCopyTrade, onOpenContract }: Actions) {
  const t = useT()
  if (!onWriteNote && !onCopyTrade && !onOpenContract) return null
  return (
    <View style={styles.actions}>
      {onWriteNote ? <LinkButton small label={t('写笔记')} onPress={onWriteNote} /> : <View />}
      {onOpenContract ? (
        <PillButton label={t('开合约')} onPress={onOpenContract} />
      ) : (
        onCopyTrade && <PillButton label={t('跟单')} onPress={onCopyTrade} />
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  symbol: {
    flexDirection: 'row',
    alignItems: 'center',
    alignSelf: 'flex-start',
    gap: 5,
    paddingHorizontal: 10,
    paddingVertical: 4,
    borderRadius: 8,
  },
  actions: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  end: { alignItems: 'flex-end' },
})
