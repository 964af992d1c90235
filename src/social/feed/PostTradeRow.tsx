import type { ReactNode } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import type { Post } from '../../api/social'
import { usd } from '../../format/figures'
import { isChinese, type LangCode, useT } from '../../i18n/i18n'
import { Text } from '../../ui/Text'
import { useTheme, useThemedStyles } from '../../ui/theme'
import { contractIn } from '../kit/contractIn'
import { FeedAvatar } from '../kit/FeedAvatar'
import { FirstLine } from '../kit/FirstLine'
import { Gain } from '../kit/Gain'
import { deedOf, resultOf, toldOf } from '../kit/tellTrade'
import { atMarketCap } from '../kit/tokenTexts'
import { makeFeedRowStyles } from './feedRowStyles'
import { SymbolChip } from './SymbolChip'

type Props = {
  post: Post
  /** What a tracked trader is known for. */
  smartTag?: string
  lang: LangCode
  onOpen?: () => void
  onAuthor?: () => void
  onToken?: () => void
  onLive?: () => void
  reactions?: ReactNode
}

/** A trade in two lines, and what its trader says about it. */
export function PostTradeRow({ post, smartTag, lang, reactions, ...on }: Props) {
  const t = useT()
  const { color } = useTheme()
  const rowStyles = useThemedStyles(makeFeedRowStyles)
  const deed = deedOf(post)
  const result = resultOf(post)
  const { usdValue = 0 } = toldOf(post)
  const price = post.priceUsd ? `@ ${usd(post.priceUsd)}` : ''
  const about = atMarketCap(post.marketCapUsd, isChinese(lang)) || price

  return (
    <Pressable onPress={on.onOpen} style={rowStyles.row}>
      <FeedAvatar author={post.author} onPress={on.onAuthor} onLive={on.onLive} />
      <View style={rowStyles.column}>
        <FirstLine
          author={post.author}
          onAuthor={on.onAuthor}
          smartTag={smartTag}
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
            onPress={on.onToken}
          />
          {usdValue > 0 && (
            <Text style={[styles.amount, { color: color.text }]}>{usd(usdValue)}</Text>
          )}
          {result && <Gain text={result} style={styles.amount} />}
          {!!about && (
            <Text numberOfLines={1} style={[styles.about, { color: color.muted }]}>
              {about}
            </Text>
          )}
        </View>
        {!!post.text && (
          <Text numberOfLines={4} style={rowStyles.text}>
            {post.text}
          </Text>
        )}
        {reactions}
      </View>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  trade: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  amount: { fontSize: 14, fontWeight: '600' },
  about: { flexShrink: 1, fontSize: 12 },
})
