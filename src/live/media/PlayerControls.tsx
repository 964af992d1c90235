/*
 * Turns button presses into commands for the room's main player. Documents get page buttons, an
 * auto-turn interval and an optional page strip; other media get play, skip, rate and stop. The
 * buttons draw their state from the snapshot and don't change it themselves: a press goes through
 * one send helper to the store, and the display changes when a new snapshot arrives. Whether the
 * page strip is open is the only state kept here.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { MediaItem, PlayerCommand, PlayerSnapshot } from '../../api/live'
import { useT } from '../../i18n/i18n'
import { Text } from '../../ui/Text'
import { inRow } from '../../ui/theme'
import { expectedPos } from '../player/expectedPos'
import { clockNow } from '../store/clock'
import { PGlyph } from '../ui/LiveGlyph'
import { useLive } from '../useLive'
import { ControlButton } from './ControlButton'
import { PageStrip } from './PageStrip'
import { intervalOf, nextInterval, nextRate, pageCount } from './playerRules'
import { MediaSeekBar } from './SeekBar'
import { usePlayback } from './usePlayback'
import { useRoomPage } from './useRoomPage'

type Props = { snapshot: PlayerSnapshot; media: MediaItem }

/**
 * Reads the store at the time of the press, so no component has to subscribe for it. The returned
 * promise tells whether the command was accepted, which the interval button relies on.
 */
const send = (command: PlayerCommand) => useLive.getState().playerCmd('main', command)

/** Controls the stage for all members. */
export function PlayerControls({ snapshot, media }: Props) {
  return (
    <View testID="player-controls" style={styles.panel}>
      {media.kind === 'pdf' ? (
        <PageControls snapshot={snapshot} media={media} />
      ) : (
        <PlayControls snapshot={snapshot} media={media} />
      )}
    </View>
  )
}

const SKIP_MS = 15_000

/**
 * Play controls for media that runs in time. A live stream has no position to move to, so it loses
 * the seek bar, both skip buttons and the rate button, and keeps play, loop, stop and clear.
 */
function PlayControls({ snapshot, media }: Props) {
  const t = useT()
  const { isPlaying } = usePlayback(snapshot)
  const canSeek = !media.isLive
  // Starts from the position expected at the moment of the press, not the one last drawn. The
  // lower clamp matters near the beginning: at 6,000 ms, skipping by -15,000 gives -9,000, which
  // is sent as 0.
  const skip = (ms: number) =>
    send({ action: 'seek', pos: Math.max(0, expectedPos(snapshot, clockNow()) + ms) })

  return (
    <>
      {/* The audio card has its own seek bar. */}
      {canSeek && media.kind === 'video' && <MediaSeekBar snapshot={snapshot} editable />}
      <View style={styles.row}>
        {canSeek && (
          <ControlButton label={t('后退 15 秒')} onPress={() => skip(-SKIP_MS)}>
            <PGlyph name="back15" />
          </ControlButton>
        )}
        <ControlButton
          large
          label={t(isPlaying ? '暂停' : '播放')}
          onPress={() => send({ action: isPlaying ? 'pause' : 'play' })}
        >
          <PGlyph name={isPlaying ? 'pause' : 'play'} size={24} color="#111" />
        </ControlButton>
        {canSeek && (
          <>
            <ControlButton label={t('前进 15 秒')} onPress={() => skip(SKIP_MS)}>
              <PGlyph name="fwd15" />
            </ControlButton>
            <ControlButton
              label={t('播放速度')}
              onPress={() => send({ action: 'rate', rate: nextRate(snapshot.rate) })}
            >
              {`${snapshot.rate ?? 1}x`}
            </ControlButton>
          </>
        )}
        <LoopButton snapshot={snapshot} />
        <ControlButton label={t('停止')} onPress={() => send({ action: 'stop' })}>
          <PGlyph name="stop" />
        </ControlButton>
        <ClearButton />
      </View>
    </>
  )
}

/**
 * Page controls for a document. Page turns here are commands, so they move the page for the room,
 * unlike the edge buttons on the stage.
 */
function PageControls({ snapshot, media }: Props) {
  const t = useT()
  // Local to this device: opening the strip doesn't show it to others.
  const [hasStrip, setStrip] = useState(false)
  const page = useRoomPage(snapshot)
  const pages = pageCount(media)
  const intervalSec = intervalOf(snapshot)
  // Callers clamp where they can overshoot: the previous and next buttons keep the number within
  // 1..pages before it gets here, so on page 1 the previous button sends 1 again.
  const turnTo = (next: number) => send({ action: 'page', page: next })

  // Steps to the next auto-turn interval and starts the player if it isn't running, since an
  // interval on its own doesn't issue a play command.
  const changeInterval = async () => {
    const next = nextInterval(snapshot)
    // Must be awaited before play is sent. If the interval is refused, play would start a document
    // the member failed to set up.
    const isTaken = await send({ action: 'interval', intervalSec: next })
    // An interval of 0 means auto-turn is off, so nothing is started for it. The state checked is
    // that of the snapshot at the time of the press; a player already running gets no second play
    // command.
    if (isTaken && next > 0 && snapshot.state !== 'playing') send({ action: 'play' })
  }

  return (
    <>
      <View style={styles.row}>
        <ControlButton label={t('上一页')} onPress={() => turnTo(Math.max(1, page - 1))}>
          <PGlyph name="prev" size={18} />
        </ControlButton>
        <Text style={styles.page}>{`${page} / ${pages}`}</Text>
        <ControlButton label={t('下一页')} onPress={() => turnTo(Math.min(pages, page + 1))}>
          <PGlyph name="next" size={18} />
        </ControlButton>
        <ControlButton
          label={t('自动翻页')}
          active={intervalSec > 0}
          onPress={() => void changeInterval()}
        >
          <PGlyph name="timer" size={18} />
          <Text style={styles.interval}>{intervalSec ? `${intervalSec}s` : t('自动')}</Text>
        </ControlButton>
        <LoopButton snapshot={snapshot} />
        <ControlButton label={t('全部页面')} active={hasStrip} onPress={() => setStrip(!hasStrip)}>
          <PGlyph name="grid" size={18} />
        </ControlButton>
        <ClearButton />
      </View>
      {hasStrip && <PageStrip media={media} page={page} onPage={turnTo} />}
    </>
  )
}

/**
 * A snapshot without a loop value counts as not looping, so the first press sends true. Both
 * control rows share this button.
 */
function LoopButton({ snapshot: { loop = false } }: Pick<Props, 'snapshot'>) {
  const t = useT()
  return (
    <ControlButton
      label={t('循环播放')}
      active={loop}
      onPress={() => send({ action: 'loop', loop: !loop })}
    >
      <PGlyph name="loop" />
    </ControlButton>
  )
}

/**
 * Sends clear, a different command from the stop button's, and is offered for documents too, which
 * have no stop button.
 */
function ClearButton() {
  const t = useT()
  return (
    <ControlButton label={t('结束播放')} onPress={() => send({ action: 'clear' })}>
      <PGlyph name="close" />
    </ControlButton>
  )
}

const styles = StyleSheet.create({
  panel: { gap: 4, marginHorizontal: 14, marginBottom: 8 },
  row: { ...inRow, justifyContent: 'center', gap: 8 },
  page: { minWidth: 48, textAlign: 'center', fontSize: 13, fontWeight: '600', color: '#fff' },
  interval: { fontSize: 10, lineHeight: 12, color: '#fff' },
})
