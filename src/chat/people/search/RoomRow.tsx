/*
 * Draws a tappable card for one live room, with an icon tile, the title and a line of details. The
 * whole card is the touch target, and the pill at its end gets no handler of its own. The card
 * keeps no state and leaves the navigation to `onPress`.
 */
import { StyleSheet, View } from 'react-native'
import type { LiveRoomInfo } from '../../../api/live'
import { fmtT, useT } from '../../../i18n/i18n'
import { Icon } from '../../../ui/Icon'
import { PillFace } from '../../../ui/PillButton'
import { OneLine, Text } from '../../../ui/Text'
import { Touch } from '../../../ui/Touch'
import { color, inRow, square } from '../../../ui/theme'

type Props = { room: LiveRoomInfo; onPress: () => void }

/** A live room among the results. */
export function RoomRow({ room, onPress }: Props) {
  const t = useT()
  const { code, title, online } = room
  // Zero is a real count and is shown; only a missing count leaves the code alone. Untranslated,
  // 12 people in ROOM42 give '12 人 · 房号 ROOM42'.
  const about =
    online === undefined
      ? `${t('房号')} ${code}`
      : fmtT(t('{n} 人 · 房号 {code}'), { n: online, code })

  return (
    <Touch onPress={onPress} style={styles.card}>
      <View style={styles.tile}>
        <Icon name="radar" size={21} color={color.red} />
      </View>
      <View style={{ flex: 1, gap: 3 }}>
        <OneLine style={styles.title}>{title}</OneLine>
        <View style={styles.line}>
          <View style={styles.dot} />
          <Text style={styles.live}>{t('直播中')}</Text>
          <OneLine style={styles.about}>{about}</OneLine>
        </View>
      </View>
      <PillFace label={t('进入')} />
    </Touch>
  )
}

/**
 * Only `about` may shrink, so a long text gives way to the dot and the live label beside it.
 */
const styles = StyleSheet.create({
  card: { ...inRow, gap: 12, padding: 12, borderRadius: 14, backgroundColor: color.surface },
  tile: { ...square(48), borderRadius: 12, backgroundColor: color.surface2 },
  title: { fontSize: 15, fontWeight: '700', color: color.text },
  line: { ...inRow, gap: 5 },
  dot: { width: 6, height: 6, borderRadius: 3, backgroundColor: color.red },
  live: { fontSize: 12, fontWeight: '600', color: color.redInk },
  about: { flexShrink: 1, fontSize: 12, color: color.muted },
})
