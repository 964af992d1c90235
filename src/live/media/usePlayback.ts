import type { PlayerSnapshot } from '../../api/live'
import { usePlayerUi } from '../player/usePlayerUi'

const AT_END_MS = 300

/** How a slot is doing on this device. An item that is over plays no more, until it is played again. */
export function usePlayback({ slot, state, loop, media }: PlayerSnapshot) {
  const { posMs, durMs, status } = usePlayerUi((slots) => slots[slot])
  const lengthMs = durMs || media?.durationMs || 0
  const isOver = !loop && lengthMs > 0 && lengthMs - posMs < AT_END_MS
  return { status, posMs, lengthMs, isPlaying: state === 'playing' && !isOver }
}
