import { Pressable, StyleSheet, View } from 'react-native'
import type { RadarSignal } from '../../../api/social'
import { networkName } from '../../../chains/catalogue'
import { timeAgo } from '../../../format/times'
import { type LangCode, useT } from '../../../i18n/i18n'
import { PersonAvatar } from '../../../ui/PersonAvatar'
import { PillButton } from '../../../ui/PillButton'
import { Text } from '../../../ui/Text'
import { type Palette, useThemedStyles } from '../../../ui/theme'
import { useNow } from '../../../ui/useNow'
import { CardFrame } from '../../kit/CardFrame'
import { contractIn } from '../../kit/contractIn'
import { HeadButton } from '../../kit/HeadButton'
import { InteractionBar } from '../../kit/InteractionBar'
import { Narration } from '../../kit/NarratedTrade'
import { SmartTagPill } from '../../kit/SmartTagPill'
import { tellSignal } from '../../kit/tellTrade'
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
        <Trader item={item} onPress={on.onTrader} />
        {on.onMore && <HeadButton icon="more" label={t('更多')} onPress={on.onMore} />}
      </View>
      <Narration
        segments={tellSignal(item, lang)}
        onToken={on.onToken}
        tokenChainKey={item.chain}
        tokenAddr={contractIn(item.tokenKey)}
      />
      {(on.onOpenContract || on.onCopyTrade) && (
        <View style={styles.end}>
          {on.onOpenContract ? (
            <PillButton label={t('开合约')} onPress={on.onOpenContract} />
          ) : (
            on.onCopyTrade && <PillButton label={t('跟单')} onPress={on.onCopyTrade} />
          )}
        </View>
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

type TraderProps = { item: RadarSignal; onPress?: () => void }

function Trader({ item: { trader, chain, blockTime }, onPress }: TraderProps) {
  const text = useThemedStyles(makeTextStyles)
  const about = [networkName(chain), timeAgo(blockTime, useNow())]
  return (
    <Pressable disabled={!onPress} onPress={onPress} style={styles.trader}>
      <PersonAvatar person={personOf(trader)} size={36} />
      <View style={{ flex: 1 }}>
        <View style={styles.nameLine}>
          <Text numberOfLines={1} style={text.name}>
            {trader?.socialDisplay || trader?.display}
          </Text>
          <SmartTagPill tag={trader?.label === 'kol' ? 'kol' : 'smart_money'} />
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
  end: { flexDirection: 'row', justifyContent: 'flex-end' },
  nameLine: { flexDirection: 'row', alignItems: 'center', gap: 6 },
})

const makeTextStyles = (color: Palette) =>
  StyleSheet.create({
    name: { flexShrink: 1, fontSize: 15, fontWeight: '700', color: color.text },
    about: { marginTop: 1, fontSize: 12, color: color.muted },
  })
