/*
 * Draws the author of a feed row as one tappable avatar. The presence of `onLive` switches
 * everything together: the spoken label, the target of the tap, the colour of the ring and the
 * badge below the picture. Without it the tap goes to `onPress`.
 */
import { Pressable, StyleSheet, View } from 'react-native'
import type { UserBrief } from '../../api/social'
import { useT } from '../../i18n/i18n'
import { PersonAvatar } from '../../ui/PersonAvatar'
import { Text } from '../../ui/Text'
import { nameOf } from './nameOf'

/** Marks whatever is live now. */
export const LIVE_RED = '#EF4444'

type Props = {
  author: UserBrief
  /**
   * Not called while `onLive` is set, because `onLive ?? onPress` picks just one of the two.
   */
  onPress?: () => void
  /** The author is live now: the avatar says so and opens the room. */
  onLive?: () => void
}

/** Who a feed row is from. */
export function FeedAvatar({ author, onPress, onLive }: Props) {
  const t = useT()
  return (
    <Pressable
      role="button"
      aria-label={onLive ? `${nameOf(author)} · ${t('直播中')}` : nameOf(author)}
      onPress={onLive ?? onPress}
      style={styles.area}
    >
      <View style={[styles.ring, onLive && styles.liveRing]}>
        <PersonAvatar person={author} size={42} />
      </View>
      {onLive && (
        <Text numberOfLines={1} style={styles.badge}>
          {t('直播中')}
        </Text>
      )}
    </Pressable>
  )
}

/**
 * The ring has its border even when it is transparent, so nothing shifts when it turns red. Its
 * size fills the area: 42 + 2 × (1 + 2) = 48.
 */
const styles = StyleSheet.create({
  area: { alignItems: 'center', width: 48 },
  ring: { padding: 1, borderWidth: 2, borderRadius: 24, borderColor: 'transparent' },
  liveRing: { borderColor: LIVE_RED },
  badge: {
    marginTop: -8,
    maxWidth: 64,
    paddingHorizontal: 4,
    borderRadius: 8,
    overflow: 'hidden',
    backgroundColor: LIVE_RED,
    color: '#fff',
    fontSize: 11,
    lineHeight: 14,
    fontWeight: '700',
  },
})
