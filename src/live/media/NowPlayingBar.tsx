/*
 * Draws a slot's state, position and title, with a mute button and, for those in control, buttons
 * to pause, resume and end. Two paths stay separate: mute goes straight to the local player, while
 * the other buttons send commands through the useLive store. Both aim at the slot of the snapshot,
 * so the same bar serves `bgm` and `main`.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { MediaItem, PlayerCommand, PlayerSnapshot } from '../../api/live'
import { useT } from '../../i18n/i18n'
import { OneLine, Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { inRow } from '../../ui/theme'
import { isLocalMuted, setLocalMute } from '../player/player'
import { PGlyph } from '../ui/LiveGlyph'
import { useLive } from '../useLive'
import { ControlButton } from './ControlButton'
import { mediaClock, mediaGlyph } from './playerRules'
import { usePlayback } from './usePlayback'

type Props = {
  snapshot: PlayerSnapshot
  media: MediaItem
  canControl: boolean
  /**
   * Without it the bar has no link for reporting.
   */
  onReport?: () => void
}

/**
 * A bar for media without a picture: background music, or a video hidden by a shared screen.
 * Everybody can mute it on their own device.
 */
export function NowPlayingBar({ snapshot, media, canControl, onReport }: Props) {
  const t = useT()
  const { text, posMs, isPlaying } = usePlayback(snapshot)
  const { slot } = snapshot
  // Read from the player once, on mount, so a bar that appears again shows the mute set earlier.
  // Another slot needs a new mount, or the icon would keep the state of the old one.
  const [isMuted, setMuted] = useState(() => isLocalMuted(slot))
  // Nothing here flips `isPlaying` after a command; the button follows what usePlayback makes of
  // the snapshot.
  const send = (command: PlayerCommand) => void useLive.getState().playerCmd(slot, command)

  // Both calls need the same value, one for the icon and one for the sound. `isMuted` doesn't
  // change within this call, so from false both get true.
  const toggleMute = () => {
    setMuted(!isMuted)
    setLocalMute(slot, !isMuted)
  }

  return (
    <View testID="music-bar" style={styles.bar}>
      <PGlyph name={mediaGlyph(media.kind)} size={18} />
      <View style={{ flex: 1 }}>
        <OneLine style={styles.title}>{media.title}</OneLine>
        <OneLine style={styles.state}>{`${t(text)} · ${mediaClock(posMs)}`}</OneLine>
      </View>
      {onReport && (
        <Touch hitSlop={8} onPress={onReport}>
          <Text style={styles.link}>{t('举报')}</Text>
        </Touch>
      )}
      <ControlButton label={t(isMuted ? '取消静音' : '静音')} onPress={toggleMute}>
        <PGlyph name={isMuted ? 'speakerOff' : 'speaker'} size={18} />
      </ControlButton>
      {canControl && (
        <>
          <ControlButton
            label={t(isPlaying ? '暂停' : '播放')}
            onPress={() => send({ action: isPlaying ? 'pause' : 'play' })}
          >
            <PGlyph name={isPlaying ? 'pause' : 'play'} size={18} />
          </ControlButton>
          <ControlButton label={t('结束播放')} onPress={() => send({ action: 'clear' })}>
            <PGlyph name="close" size={18} />
          </ControlButton>
        </>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  bar: {
    ...inRow,
    gap: 8,
    marginHorizontal: 14,
    marginBottom: 8,
    paddingHorizontal: 12,
    paddingVertical: 7,
    borderRadius: 14,
    backgroundColor: 'rgba(0,0,0,0.42)',
  },
  title: { fontSize: 13, fontWeight: '600', color: '#fff' },
  state: { fontSize: 11, color: 'rgba(255,255,255,0.7)' },
  link: { fontSize: 12, color: 'rgba(255,255,255,0.8)' },
})
