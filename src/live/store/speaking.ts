import AsyncStorage from '@react-native-async-storage/async-storage'
import { isSpeakingRole } from './records'
import type { HeldRoom } from './state'

const KEY = 'vx_live_mic_notice_v1'

/** Whether somebody has read on this device who hears them in a room. */
export const speakingNotice = {
  isRead: () =>
    AsyncStorage.getItem(KEY).then(
      (value) => !!value,
      () => false,
    ),
  /** Shown once more when it fails. */
  markRead: () => void AsyncStorage.setItem(KEY, '1').catch(() => {}),
}

/** After my role changed. A question goes with the seat that it is about. */
export function questionAbout(now: HeldRoom, before: HeldRoom): HeldRoom['micQuestion'] {
  const isSeated = before.myRole === 'listener' && now.myRole === 'speaker'
  return isSeated && now.micState === 'off' && !now.micTap ? 'seated' : null
}

/** What somebody who speaks, or thinks so, has to know at once: a source text. */
export function micNews(now: HeldRoom, before: HeldRoom): string | null {
  if (now.room?.code !== before.room?.code) return null
  const isOnMic = isSpeakingRole(now.myRole)
  if (isOnMic && now.micState === 'muted' && before.micState !== 'muted') return '主持人已将你闭麦'
  return isSpeakingRole(before.myRole) && !isOnMic ? '你已下麦,其他人听不到你了' : null
}
