/*
 * Shows the state, position and length of playing audio above a seek bar. usePlayback derives the
 * values from the snapshot, and `canControl` decides whether the bar can be moved; the text is
 * visible either way.
 */
import { StyleSheet, View } from 'react-native'
import type { PlayerSnapshot } from '../../api/live'
import { useT } from '../../i18n/i18n'
import { OneLine } from '../../ui/Text'
import { inRow } from '../../ui/theme'
import { PGlyph } from '../ui/LiveGlyph'
import { mediaClock } from './playerRules'
import { MediaSeekBar } from './SeekBar'
import { usePlayback } from './usePlayback'

type Props = { snapshot: PlayerSnapshot; canControl: boolean }

/** Shown on the stage while audio plays. */
export function AudioCard({ snapshot, canControl }: Props) {
  const t = useT()
  const { text, posMs, lengthMs } = usePlayback(snapshot)
  // A length that is missing or zero is displayed as dashes, so the listener doesn't read it as an
  // item that ends at once.
  const length = lengthMs ? mediaClock(lengthMs) : '--:--'
  return (
    <View style={styles.card}>
      <View style={styles.row}>
        <View style={styles.icon}>
          <PGlyph name="music" size={20} />
        </View>
        <OneLine style={styles.state}>{`${t(text)} · ${mediaClock(posMs)} / ${length}`}</OneLine>
      </View>
      <MediaSeekBar snapshot={snapshot} editable={canControl} />
    </View>
  )
}

const styles = StyleSheet.create({
  card: { flex: 1, justifyContent: 'center', gap: 2, paddingHorizontal: 12 },
  row: { ...inRow, gap: 10 },
  icon: { padding: 9, borderRadius: 19, backgroundColor: 'rgba(255,255,255,0.16)' },
  state: { flex: 1, fontSize: 13, color: 'rgba(255,255,255,0.85)' },
})
