/*
 * Draws one signal: its trader, a sentence about the trade, and a bar to like, comment and repost.
 * Most handlers come from actionsOn, spread into the props by the screen. The card sends the like
 * itself but doesn't keep its state: showLike tells the owner of the signal, and the changed item
 * comes back as a prop.
 */
import { StyleSheet, View } from 'react-native'
import { Radar, type RadarSignal } from '../../../api/social'
import { networkName } from '../../../chains/catalogue'
import { timeAgo } from '../../../format/times'
import { useT } from '../../../i18n/i18n'
import { IconButton } from '../../../ui/IconButton'
import { ItemRow } from '../../../ui/ItemRow'
import { PersonAvatar } from '../../../ui/PersonAvatar'
import { PillButton } from '../../../ui/PillButton'
import { inRow } from '../../../ui/theme'
import { useNow } from '../../../ui/useNow'
import { CardFrame } from '../../kit/CardFrame'
import { tradeOf } from '../../kit/describeTrade'
import { InteractionBar } from '../../kit/InteractionBar'
import { SmartTagPill } from '../../kit/marks'
import { Narration } from '../../kit/Narration'
import { personOf } from '../../kit/trackedTraders'
import { useToggle } from '../useToggle'
import type { SignalActions } from './useSignalActions'

type Props = SignalActions & {
  item: RadarSignal
  /**
   * The detail screen passes neither this nor onTrader.
   */
  onPress?: () => void
  onTrader?: () => void
  onComment: () => void
}

/** A trade of a tracked trader. */
export function SignalCard({ item, onPress, onTrader, onComment, ...on }: Props) {
  const t = useT()
  const { id, trader, chain, blockTime, liked } = item
  // The first function shows the wanted state, the second sends it. A tap asks for the opposite of
  // the item's liked, so a missing flag leads to a like.
  const like = useToggle(on.showLike, (isLiked) => Radar.like(id, isLiked))
  // Empty parts are filtered out before joining, so an unnamed network leaves the time alone,
  // without a stray dot.
  const about = [networkName(chain), timeAgo(blockTime, useNow())]
  // The name falls back from socialDisplay to display and then to an empty title. A label other
  // than 'kol', or a missing trader, gets the smart_money pill.
  return (
    <CardFrame onPress={onPress}>
      <View style={styles.head}>
        <ItemRow
          face={<PersonAvatar person={personOf(trader)} />}
          title={trader?.socialDisplay || trader?.display || ''}
          marks={<SmartTagPill tag={trader?.label === 'kol' ? 'kol' : 'smart_money'} />}
          about={about.filter(Boolean).join('  ·  ')}
          onPress={onTrader}
          style={{ flex: 1 }}
        />
        <IconButton size={18} icon="more" label={t('更多')} onPress={on.onMore} />
      </View>
      <Narration trade={tradeOf(item)} onToken={on.onToken} />
      {on.onOpenContract && (
        <View style={styles.end}>
          <PillButton label={t('开合约')} onPress={on.onOpenContract} />
        </View>
      )}
      <InteractionBar
        {...item}
        onLike={() => like.change(!liked)}
        onComment={onComment}
        onRepost={on.onRepost}
      />
    </CardFrame>
  )
}

const styles = StyleSheet.create({
  head: { ...inRow, gap: 12 },
  end: { flexDirection: 'row', justifyContent: 'flex-end' },
})
