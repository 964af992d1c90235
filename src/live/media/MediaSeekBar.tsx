/*
 * Connects SeekBar to the `main` slot: usePlayback supplies position and length, and a committed
 * position goes out as a seek command. A live item can't be moved, even by those in control.
 */
import type { PlayerSnapshot } from '../../api/live'
import { playerCmd } from './playerCmd'
import { SeekBar } from './SeekBar'
import { usePlayback } from './usePlayback'

/** Where the stage's item is. */
export function MediaSeekBar(props: { snapshot: PlayerSnapshot; editable: boolean }) {
  const { snapshot, editable } = props
  const { posMs, lengthMs } = usePlayback(snapshot)
  return (
    <SeekBar
      posMs={posMs}
      durMs={lengthMs}
      editable={editable && !snapshot.media?.isLive}
      onCommit={(pos) => playerCmd('main', { action: 'seek', pos })}
    />
  )
}
