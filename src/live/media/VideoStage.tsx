/*
 * Draws the main player's video with a layer of status on top. Two sources are combined: the
 * snapshot says what the room is doing, and the player state in the store says how far this device
 * has got with it. The layer ignores touches and shows a message for loading, buffering or an
 * error, and a pause sign when both sources allow it.
 */
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import type { PlayerSnapshot } from '../../api/live'
import { useT } from '../../i18n/i18n'
import { RtcVideo } from '../../platform/rtc'
import { Text } from '../../ui/Text'
import { centred } from '../../ui/theme'
import { usePlayerUi } from '../player/usePlayerUi'
import { PGlyph } from '../ui/LiveGlyph'

/** The video on the stage, and its state on this device. */
export function VideoStage({ snapshot }: { snapshot: PlayerSnapshot }) {
  const t = useT()
  // A playerId of null means there is no player to draw yet, so only the status layer is rendered.
  // The check is against null, so an id of 0 is still drawn.
  const { playerId, status, slow } = usePlayerUi((ui) => ui.main)
  // These exclude the error and pause branches below: the pause sign needs the status 'ready', so
  // a room paused while this device is still loading shows the spinner alone. The notice about a
  // slow network is independent and can appear with any of them.
  const isWaiting = status === 'loading' || status === 'buffering'
  return (
    <>
      {playerId !== null && <RtcVideo source={{ playerId }} style={StyleSheet.absoluteFill} />}
      <View style={styles.overlay}>
        {isWaiting && (
          <>
            <ActivityIndicator color="#fff" />
            <Text style={styles.text}>{t(status === 'loading' ? '正在加载' : '缓冲中')}</Text>
          </>
        )}
        {status === 'error' && <Text style={styles.text}>{t('无法播放这个视频,正在重试')}</Text>}
        {status === 'ready' && snapshot.state === 'paused' && (
          <View style={styles.paused}>
            <PGlyph name="pause" size={34} />
          </View>
        )}
        {slow && <Text style={styles.slow}>{t('网络较慢,已跳到最新进度')}</Text>}
      </View>
    </>
  )
}

const styles = StyleSheet.create({
  overlay: { ...StyleSheet.absoluteFill, ...centred, gap: 8, pointerEvents: 'none' },
  text: { fontSize: 13, color: '#fff' },
  paused: { padding: 14, borderRadius: 40, backgroundColor: 'rgba(0,0,0,0.45)' },
  slow: {
    position: 'absolute',
    start: 8,
    bottom: 8,
    paddingHorizontal: 8,
    paddingVertical: 2,
    borderRadius: 8,
    fontSize: 11,
    color: '#fff',
    backgroundColor: 'rgba(0,0,0,0.5)',
  },
})
