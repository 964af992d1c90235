/*
 * Draws a position as a bar and lets a member drag it to seek. The playback hook supplies position
 * and length; a drag puts a temporary target in front of that position, and releasing sends one
 * seek command. The target stays until the reported position changes or the command is refused,
 * which keeps the thumb from jumping back in between. Values the gesture needs live in refs,
 * because its handlers are created only once.
 */
import { useEffect, useRef, useState } from 'react'
import { PanResponder, StyleSheet, View } from 'react-native'
import type { PlayerSnapshot } from '../../api/live'
import { isRTL } from '../../platform/layoutDirection'
import { useLive } from '../useLive'
import { seekPos } from './playerRules'
import { usePlayback } from './usePlayback'

/** The seek bar of the stage. */
export function MediaSeekBar(props: { snapshot: PlayerSnapshot; editable: boolean }) {
  const { snapshot, editable } = props
  // Without a positive length the bar below stays a plain progress bar, even for members who may
  // edit.
  const { posMs, lengthMs } = usePlayback(snapshot)
  return (
    <SeekBar
      posMs={posMs}
      durMs={lengthMs}
      editable={editable && !snapshot.media?.isLive}
      onCommit={(pos) => useLive.getState().playerCmd('main', { action: 'seek', pos })}
    />
  )
}

type Props = {
  posMs: number
  durMs: number
  editable: boolean
  /** Returns whether the service accepted the new position. */
  onCommit: (posMs: number) => Promise<boolean>
}

/** The position of an item. Members who control the player can drag it. */
function SeekBar({ posMs, durMs, editable, onCommit }: Props) {
  // The measured width and the point where the finger went down, both in the track's own
  // coordinates. Changing them needs no redraw.
  const track = useRef({ width: 0, touchedAt: 0 })
  // Set while the finger is down, and until the player has reached the new position.
  const [target, setTarget] = useState<number | null>(null)
  // A ref, so the effect below reads the current value without depending on it.
  const isDragging = useRef(false)
  // Playback goes on during a drag and keeps changing posMs. Without the check each change would
  // pull the thumb from under the finger.
  useEffect(() => {
    if (!isDragging.current) setTarget(null)
  }, [posMs])

  // Turns the finger's travel into a position. With a width of 300, a touch at 100 and dx 20, x is
  // 120; in a right-to-left layout the bar fills from the other side, so 180 is used.
  const positionAt = (dx: number) => {
    const { width, touchedAt } = track.current
    const x = touchedAt + dx
    return seekPos(isRTL() ? width - x : x, width, durMs)
  }
  // Holds the thumb at the new position while the answer is pending. A refusal drops the target,
  // and the thumb returns to where playback is.
  const commit = async (pos: number) => {
    setTarget(pos)
    if (!(await onCommit(pos))) setTarget(null)
  }

  // Refreshed on each render. The responder below is built on the first one and would otherwise
  // keep using that render's length and onCommit.
  const drag = useRef({ positionAt, commit })
  drag.current = { positionAt, commit }
  const [responder] = useState(() =>
    PanResponder.create({
      onStartShouldSetPanResponder: () => true,
      // Refuses to give the gesture up, for example to a scrolling parent, in the middle of a
      // drag.
      onPanResponderTerminationRequest: () => false,
      onPanResponderGrant({ nativeEvent }) {
        isDragging.current = true
        track.current.touchedAt = nativeEvent.locationX
        setTarget(drag.current.positionAt(0))
      },
      onPanResponderMove: (_, { dx }) => setTarget(drag.current.positionAt(dx)),
      onPanResponderRelease(_, { dx }) {
        isDragging.current = false
        void drag.current.commit(drag.current.positionAt(dx))
      },
      // If the gesture is taken away regardless, the drag is dropped and no seek is sent.
      onPanResponderTerminate() {
        isDragging.current = false
        setTarget(null)
      },
    }),
  )

  const isActive = editable && durMs > 0
  // The drag target wins over the playback position. 30,000 of 120,000 ms gives 0.25, drawn as 25%
  // and announced as 30 of 120 seconds. A length of 0 gives 0 rather than a division by zero.
  const progress = durMs > 0 ? Math.min(1, Math.max(0, (target ?? posMs) / durMs)) : 0
  return (
    <View
      {...(isActive && responder.panHandlers)}
      testID="seek-bar"
      role={isActive ? 'slider' : 'progressbar'}
      aria-valuemin={0}
      aria-valuemax={Math.round(durMs / 1000)}
      aria-valuenow={Math.round((progress * durMs) / 1000)}
      onLayout={({ nativeEvent }) => {
        track.current.width = nativeEvent.layout.width
      }}
      style={styles.track}
    >
      <View style={styles.bar}>
        <View style={[styles.fill, { width: `${progress * 100}%` }]} />
      </View>
      {isActive && <View style={[styles.thumb, { start: `${progress * 100}%` }]} />}
    </View>
  )
}

const styles = StyleSheet.create({
  track: { height: 26, justifyContent: 'center' },
  // Touch positions are relative to the track.
  bar: {
    height: 4,
    borderRadius: 2,
    overflow: 'hidden',
    backgroundColor: 'rgba(255,255,255,0.25)',
    pointerEvents: 'none',
  },
  fill: { height: 4, backgroundColor: '#fff' },
  thumb: {
    position: 'absolute',
    width: 14,
    height: 14,
    marginStart: -7,
    borderRadius: 7,
    backgroundColor: '#fff',
    pointerEvents: 'none',
  },
})
