import type { MediaItem } from '../../api/live'
import { usePlayerUi } from '../player/usePlayerUi'
import { playerCmd } from './playerCmd'
import { SeekBar } from './SeekBar'

/** Where the stage's item is. */
export function MediaSeekBar({ media, editable }: { media: MediaItem; editable: boolean }) {
  const { posMs, durMs } = usePlayerUi((ui) => ui.main)
  return (
    <SeekBar
      posMs={posMs}
      durMs={durMs || media.durationMs || 0}
      editable={editable && !media.isLive}
      onCommit={(pos) => playerCmd('main', { action: 'seek', pos })}
    />
  )
}
