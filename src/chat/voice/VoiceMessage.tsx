import { type AudioPlayer, useAudioPlayer, useAudioPlayerStatus } from 'expo-audio'
import { useEffect } from 'react'
import { type GestureResponderEvent, StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { useLive } from '../../live/useLive'
import { Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { color, inRow } from '../../ui/theme'
import { PlayGlyph } from '../room/glyphs'
import { applyChatAudioMode } from './chatAudioMode'

type Props = {
  url: string
  /** In seconds. */
  dur?: number
  isMine: boolean
  onLongPress?(event: GestureResponderEvent): void
}

/** Only one voice message plays at a time. */
let activePlayer: AudioPlayer | null = null

/** Plays a recording from the start, or pauses it. */
export function VoiceMessage({ url, dur, isMine, onLongPress }: Props) {
  const t = useT()
  const live = useLive(({ room }) => room !== null)
  // A live room must stay audible after the recording.
  const player = useAudioPlayer(url, { keepAudioSessionActive: live })
  const status = useAudioPlayerStatus(player)
  // The duration given by the sender, or else by the player.
  const seconds = Math.max(1, Math.round(dur || status.duration || 1))
  const textColor = isMine ? color.onPrimary : color.text

  useEffect(
    () => () => {
      if (activePlayer === player) activePlayer = null
    },
    [player],
  )

  async function toggle() {
    try {
      if (player.playing) return player.pause()
      if (status.didJustFinish || player.currentTime > 0) await player.seekTo(0).catch(() => {})
      if (live) await applyChatAudioMode(false)
      if (activePlayer !== player) activePlayer?.pause()
      activePlayer = player
      player.play()
    } catch {
      // The user can tap again.
    }
  }

  return (
    <Touch
      aria-label={`${t('语音')} ${seconds}"`}
      onPress={toggle}
      onLongPress={onLongPress}
      style={styles.voice}
    >
      {status.playing ? (
        <View style={[styles.pause, { borderColor: textColor }]} />
      ) : (
        <PlayGlyph color={textColor} />
      )}
      <View
        style={[styles.bar, { backgroundColor: textColor, width: Math.min(140, 40 + 2 * seconds) }]}
      />
      <Text style={{ color: textColor }}>{`${seconds}"`}</Text>
    </Touch>
  )
}

const styles = StyleSheet.create({
  voice: { ...inRow, gap: 8 },
  // Two vertical bars, as wide as the play icon.
  pause: { width: 13, height: 12, borderStartWidth: 4, borderEndWidth: 4 },
  bar: { height: 3, borderRadius: 2, opacity: 0.35 },
})
