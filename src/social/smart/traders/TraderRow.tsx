/*
 * Draws one trader in a list, with avatar, name, a short description and a follow button. The row
 * keeps no follow state: it shows `trader.following` and `busy` as given and reports taps through
 * two callbacks. The button changes its look only when the caller passes new props.
 */
import { Pressable, StyleSheet, View } from 'react-native'
import type { RadarTrader } from '../../../api/social'
import { useT } from '../../../i18n/i18n'
import { PersonAvatar } from '../../../ui/PersonAvatar'
import { Text } from '../../../ui/Text'
import { theme } from '../../../ui/theme'
import { personOf } from '../../kit/trackedTraders'
import { FollowButton } from '../FollowButton'
import { rowNameOf } from '../traderNames'
import { useAboutTrader } from './useAboutTrader'

type Props = {
  trader: RadarTrader
  showsCategory: boolean
  /**
   * Belongs to this row's follow request; the caller sets and clears it.
   */
  busy: boolean
  /**
   * Gets no argument, so the caller must work out the new state from the current one.
   */
  onFollow: () => void
  onPress: () => void
}

export function TraderRow({ trader, showsCategory, busy, onFollow, onPress }: Props) {
  const t = useT()
  const about = useAboutTrader(trader, showsCategory)
  // A trader without this field counts as not followed.
  const { following = false } = trader
  // The middle column takes the space left by avatar and button. The name is cut after one line
  // and the description after two, so long texts cannot stretch the row further.
  return (
    <Pressable onPress={onPress} style={styles.row}>
      <PersonAvatar person={personOf(trader)} size={38} />
      <View style={{ flex: 1 }}>
        <Text numberOfLines={1} style={styles.name}>
          {rowNameOf(trader)}
        </Text>
        <Text numberOfLines={2} style={styles.about}>
          {about}
        </Text>
      </View>
      <FollowButton
        withIcon
        on={following}
        label={t(following ? '已关注' : '加关注')}
        busy={busy}
        onPress={onFollow}
      />
    </Pressable>
  )
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingHorizontal: 16,
    paddingVertical: 11,
  },
  name: { fontSize: 15, fontWeight: '700', color: theme.color.text },
  about: { marginTop: 2, fontSize: 12, color: theme.color.muted },
})
