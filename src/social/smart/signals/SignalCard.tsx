import { Pressable, StyleSheet, View } from 'react-native'
import type { RadarSignal } from '../../../api/social'
import { timeAgo } from '../../../format/times'
import { type LangCode, useT } from '../../../i18n/i18n'
import { Icon } from '../../../ui/Icon'
import { PersonAvatar } from '../../../ui/PersonAvatar'
import { Text } from '../../../ui/Text'
import { type Palette, useTheme, useThemedStyles } from '../../../ui/theme'
import { CardFrame } from '../../kit/CardFrame'
import { CopyBtn } from '../../kit/cardButtons'
import { contractIn } from '../../kit/contractIn'
import { HeadButton } from '../../kit/HeadButton'
import { InteractionBar } from '../../kit/InteractionBar'
import { Narration } from '../../kit/NarratedTrade'
import { narrateTrade } from '../../kit/narration'
import { personOf } from '../../kit/trackedTraders'

/** What is left out is not offered. */
type Props = {
  item: RadarSignal
  lang: LangCode
  onPress?: () => void
  onTrader?: () => void
  onLike?: () => void
  onComment?: () => void
  onRepost?: () => void
  onMore?: () => void
  onCopyTrade?: () => void
  onOpenContract?: () => void
  onToken?: () => void
}

/** A trade of somebody whose trades are worth knowing. */
export function SignalCard({ item, lang, ...on }: Props) {
  const t = useT()
  return (
    <CardFrame onPress={on.onPress}>
      <View style={styles.head}>
        <Trader item={item} lang={lang} onPress={on.onTrader} />
        {on.onMore && <HeadButton icon="more" label={t('更多')} onPress={on.onMore} />}
      </View>
      <Narration
        segments={narrateTrade(item, lang)}
        onToken={on.onToken}
        tokenChainKey={item.chain}
        tokenAddr={contractIn(item.tokenKey)}
      />
      {on.onOpenContract ? (
        <CopyBtn label={t('开合约')} onPress={on.onOpenContract} />
      ) : (
        on.onCopyTrade && <CopyBtn label={t('跟单')} onPress={on.onCopyTrade} />
      )}
      <InteractionBar
        likeCount={item.likeCount}
        commentCount={item.commentCount}
        repostCount={item.repostCount}
        liked={item.liked}
        onLike={on.onLike}
        onComment={on.onComment}
        onRepost={on.onRepost}
      />
    </CardFrame>
  )
}

type TraderProps = { item: RadarSignal; lang: LangCode; onPress?: () => void }

function Trader({ item: { trader, chain, blockTime }, lang, onPress }: TraderProps) {
  const t = useT()
  const { color } = useTheme()
  const text = useThemedStyles(makeTextStyles)
  const about = [chain?.toUpperCase(), timeAgo(blockTime, lang)]
  return (
    <Pressable disabled={!onPress} onPress={onPress} style={styles.trader}>
      <PersonAvatar person={personOf(trader)} size={36} />
      <View style={{ flex: 1 }}>
        <View style={styles.nameLine}>
          <Text numberOfLines={1} style={text.name}>
            {trader?.socialDisplay || trader?.display}
          </Text>
          <View style={[styles.tag, { backgroundColor: `${color.purple}22` }]}>
            <Icon name="radar" size={10} color={color.purple} />
            <Text style={text.tag}>{trader?.label === 'kol' ? 'KOL' : t('聪明钱')}</Text>
          </View>
        </View>
        <Text numberOfLines={1} style={text.about}>
          {about.filter(Boolean).join('  ·  ')}
        </Text>
      </View>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  trader: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: 10 },
  nameLine: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  tag: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 3,
    paddingHorizontal: 5,
    paddingVertical: 1,
    borderRadius: 4,
  },
})

const makeTextStyles = (color: Palette) =>
  StyleSheet.create({
    name: { flexShrink: 1, fontSize: 15, fontWeight: '700', color: color.text },
    tag: { fontSize: 10, fontWeight: '700', color: color.purple },
    about: { marginTop: 1, fontSize: 12, color: color.muted },
  })
