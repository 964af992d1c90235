/*
 * Shows rooms as a row of chips that scrolls sideways, each with its title or a general word for
 * an empty one, and hands the pressed room back to the caller.
 */
import { ScrollView, StyleSheet, View } from 'react-native'
import type { LiveRoomInfo } from '../../api/live'
import { useT } from '../../i18n/i18n'
import { OneLine } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { color, ff, inRow } from '../../ui/theme'
import { LiveGlyph } from './LiveGlyph'

type Props = {
  /**
   * Shown in the order given, without sorting or a limit, so the caller chooses and ranks the
   * rooms. The codes must differ, because they are the React keys.
   */
  rooms: LiveRoomInfo[]
  onPress: (room: LiveRoomInfo) => void
}

/** A row with the busiest rooms. */
export function OngoingStrip({ rooms, onPress }: Props) {
  const t = useT()
  // Without rooms the strip takes no space. The return stands after `useT`, as hooks must run in
  // the same order on every render.
  if (rooms.length === 0) return null
  return (
    <ScrollView
      horizontal
      showsHorizontalScrollIndicator={false}
      style={{ flexGrow: 0 }}
      contentContainerStyle={styles.strip}
    >
      {rooms.map((room) => (
        <Touch key={room.code} onPress={() => onPress(room)} style={styles.chip}>
          {/* The wrapper keeps its size beside a long title. */}
          <View>
            <LiveGlyph name="wave" size={14} color="#10B981" />
          </View>
          <OneLine style={styles.title}>{room.title || t('直播')}</OneLine>
          <View style={styles.dots}>
            <View style={styles.dot} />
            <View style={styles.dot} />
            <View style={styles.dot} />
          </View>
        </Touch>
      ))}
    </ScrollView>
  )
}

/**
 * The title may shrink, which keeps a long one within the chip's 190 points.
 */
const styles = StyleSheet.create({
  strip: { gap: 8, paddingHorizontal: 16 },
  chip: {
    ...inRow,
    gap: 6,
    maxWidth: 190,
    paddingHorizontal: 12,
    paddingVertical: 7,
    borderRadius: 999,
    borderWidth: 1,
    borderColor: color.border,
    backgroundColor: color.surface,
  },
  title: { flexShrink: 1, fontFamily: ff.bodyMed, fontSize: 13, color: color.text },
  dots: { flexDirection: 'row', gap: 2 },
  dot: { width: 3, height: 3, borderRadius: 2, backgroundColor: '#10B981' },
})
