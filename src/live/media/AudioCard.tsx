import { StyleSheet, View } from 'react-native'
import type { MediaItem, PlayerSnapshot } from '../../api/live'
import { useT } from '../../i18n/i18n'
import { Text } from '../../ui/Text'
import { usePlayerUi } from '../player/usePlayerUi'
import { MediaSeekBar } from './MediaSeekBar'
import { PGlyph } from './PGlyph'
import { playbackText } from './playbackText'
import { mediaClock } from './playerRules'

type Props = { snapshot: PlayerSnapshot; media: MediaItem; canControl: boolean }

/** The sound that everybody hears. */
export function AudioCard({ snapshot, media, canControl }: Props) {
  const t = useT()
  const { status, posMs, durMs } = usePlayerUi((ui) => ui.main)
  const length = durMs || media.durationMs
  const state = playbackText(status, snapshot.state)
  return (
    <View style={styles.card}>
      <View style={styles.row}>
        <View style={styles.icon}>
          <PGlyph name="music" size={20} />
        </View>
        <View style={{ flex: 1 }}>
          <Text numberOfLines={1} style={styles.title}>
            {media.title}
          </Text>
          <Text numberOfLines={1} style={styles.state}>
            {`${t(state)} · ${mediaClock(posMs)} / ${length ? mediaClock(length) : '--:--'}`}
          </Text>
        </View>
      </View>
      <MediaSeekBar media={media} editable={canControl} />
    </View>
  )
}

const styles = StyleSheet.create({
  card: { flex: 1, justifyContent: 'center', gap: 2, paddingHorizontal: 12 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  icon: { padding: 9, borderRadius: 19, backgroundColor: 'rgba(255,255,255,0.16)' },
  title: { fontSize: 14, fontWeight: '600', color: '#fff' },
  state: { fontSize: 12, color: 'rgba(255,255,255,0.7)' },
})
