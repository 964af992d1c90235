import type { PlayerSnapshot } from '../../api/live'
import type { PlayerSlotUi } from '../player/usePlayerUi'

const WAITING: Partial<Record<PlayerSlotUi['status'], string>> = {
  loading: '正在加载',
  buffering: '缓冲中',
  error: '无法播放,正在重试',
}

/** How a slot is doing on this device, as a source text. */
export const playbackText = (
  status: PlayerSlotUi['status'],
  state: PlayerSnapshot['state'],
  [playing, paused]: [string, string] = ['播放中', '已暂停'],
): string => WAITING[status] ?? (state === 'playing' ? playing : paused)
