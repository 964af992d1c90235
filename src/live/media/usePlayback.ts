/*
 * Combines the room's snapshot with this device's player into a status text, a position and a
 * length.
 */
import type { PlayerSnapshot } from '../../api/live'
import { usePlayerUi } from '../player/usePlayerUi'

const AT_END_MS = 300

const WAITING = { loading: '正在加载', buffering: '缓冲中', error: '无法播放,正在重试' }

/** The playback state of a slot on this device. */
export function usePlayback({ slot, state, loop, media }: PlayerSnapshot) {
  const { posMs, durMs, status } = usePlayerUi((slots) => slots[slot])
  const lengthMs = durMs || media?.durationMs || 0
  // With a length of 15000 ms, 14701 counts as the end and 14700 does not. A loop or an unknown
  // length never ends.
  const hasEnded = !loop && lengthMs > 0 && lengthMs - posMs < AT_END_MS
  const isPlaying = state === 'playing' && !hasEnded
  const [playing, paused] = slot === 'bgm' ? ['背景音播放中', '背景音已暂停'] : ['播放中', '已暂停']
  // Waiting goes before the room's state, so a paused slot can still read as loading.
  const isWaiting = status !== 'idle' && status !== 'ready'
  /** A source text. */
  const text = isWaiting ? WAITING[status] : isPlaying ? playing : paused
  return { text, posMs, lengthMs, isPlaying }
}
