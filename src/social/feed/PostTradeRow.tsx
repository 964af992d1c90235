import { Pressable, StyleSheet, View } from 'react-native'
import type { Post } from '../../api/social'
import { usd } from '../../format/figures'
import { isChinese, type LangCode, useT } from '../../i18n/i18n'
import { Text } from '../../ui/Text'
import { useTheme, useThemedStyles } from '../../ui/theme'
import { contractIn } from './contractIn'
import { FeedAvatar } from './FeedAvatar'
import { FirstLine } from './FirstLine'
import { makeFeedRowStyles } from './feedRowStyles'
import { SymbolChip } from './SymbolChip'
import { deedOf } from './tellTrade'
import { atMarketCap } from './tokenTexts'

type Props = {
  post: Post
  lang: LangCode
  onOpen?: () => void
  onAuthor?: () => void
  onToken?: () => void
  onLive?: () => void
}

/** A trade in two lines, and what its trader says about it. */
export function PostTradeRow({ post, lang, onOpen, onAuthor, onToken, onLive }: Props) {
  const t = useT()
  const { color } = useTheme()
  const rowStyles = useThemedStyles(makeFeedRowStyles)
  const deed = deedOf(post)
  const { usdValue = 0 } = post
  const marketCap = atMarketCap(post.marketCapUsd, isChinese(lang))

  return (
    <Pressable onPress={onOpen} style={rowStyles.row}>
      <FeedAvatar author={post.author} onPress={onAuthor} onLive={onLive} />
      <View style={rowStyles.column}>
        <FirstLine
          author={post.author}
          tag={t(deed.word)}
          tagColor={color[deed.tone]}
          time={post.createdAt}
          hasPacket={!!post.redpacketId}
        />
        <View style={styles.trade}>
          <SymbolChip
            symbol={post.symbol}
            chain={post.chain}
            contract={post.contract || contractIn(post.tokenKey)}
            onPress={onToken}
          />
          {!post.pnlMasked && usdValue > 0 && (
            <Text style={[styles.amount, { color: color.text }]}>{usd(usdValue)}</Text>
          )}
          {!!marketCap && (
            <Text numberOfLines={1} style={[styles.marketCap, { color: color.muted }]}>
              {marketCap}
            </Text>
          )}
        </View>
        {!!post.text && (
          <Text numberOfLines={4} style={rowStyles.text}>
            {post.text}
          </Text>
        )}
      </View>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  trade: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  amount: { fontSize: 14, fontWeight: '600' },
  marketCap: { flexShrink: 1, fontSize: 12 },
})
