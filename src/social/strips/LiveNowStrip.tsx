/*
 * Shows rooms that are live as a strip of cards, in the order given and no more than `MOST_CARDS`.
 * Each card has a live mark, the title and the number of listeners, and a tap passes the room's
 * code to `onOpen`. The strip does no loading or navigation of its own.
 */
import { Pressable, StyleSheet, View } from 'react-native'
import type { LiveRoomInfo } from '../../api/live'
import { useT } from '../../i18n/i18n'
import { Text } from '../../ui/Text'
import { LIVE_RED } from '../kit/FeedItem'
import { MOST_CARDS, Strip, stripCardStyles } from './Strip'

type Props = {
  rooms: readonly LiveRoomInfo[]
  /**
   * Gets the room's code, which is also the key of its card and so must be unique within `rooms`.
   */
  onOpen: (code: string) => void
  onMore: () => void
}

/** The rooms that are live now; nothing without any. */
export function LiveNowStrip({ rooms, onOpen, onMore }: Props) {
  const t = useT()
  if (rooms.length === 0) return null
  // An undefined listener count gives an invitation to listen instead of a number. A count of 0 is
  // known and is shown as 0.
  return (
    <Strip title={t('正在直播')} mark={<View style={styles.dot} />} onMore={onMore}>
      {rooms.slice(0, MOST_CARDS).map(({ code, title, online }) => (
        <Pressable
          key={code}
          role="button"
          onPress={() => onOpen(code)}
          style={stripCardStyles.card}
        >
          <View style={styles.live}>
            <View style={styles.dot} />
            <Text style={styles.liveText}>{t('直播中')}</Text>
          </View>
          <Text numberOfLines={2} style={[stripCardStyles.title, styles.title]}>
            {title}
          </Text>
          <Text numberOfLines={1} style={stripCardStyles.about}>
            {online === undefined ? t('进入收听') : `${online} ${t('人在听')}`}
          </Text>
        </Pressable>
      ))}
    </Strip>
  )
}

/**
 * The title's minimum height of 36 is two lines of 18, so a card with a one-line title reserves
 * the same space as one with two.
 */
const styles = StyleSheet.create({
  dot: { width: 7, height: 7, borderRadius: 4, backgroundColor: LIVE_RED },
  live: { flexDirection: 'row', alignItems: 'center', gap: 5 },
  liveText: { fontSize: 11, fontWeight: '700', color: LIVE_RED },
  title: { flex: 1, minHeight: 36, lineHeight: 18 },
})
