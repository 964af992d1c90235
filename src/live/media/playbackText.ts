/*
 * Picks the text for a player's status: loading, buffering and errors go first, otherwise it
 * depends on whether the media is playing.
 */
import type { PlayerSlotUi } from '../player/usePlayerUi'

const WAITING: Partial<Record<PlayerSlotUi['status'], string>> = {
  loading: '正在加载',
  buffering: '缓冲中',
  error: '无法播放,正在重试',
}

/** As a source text. */
export const playbackText = (
  { status, isPlaying }: { status: PlayerSlotUi['status']; isPlaying: boolean },
  [playing, paused]: [string, string] = ['播放中', '已暂停'],
): string => WAITING[status] ?? (isPlaying ? playing : paused)
