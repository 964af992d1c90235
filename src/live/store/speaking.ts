import AsyncStorage from '@react-native-async-storage/async-storage'
import { isSpeakingRole } from './records'
import type { HeldRoom, LiveFields } from './state'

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
export function questionAbout(now: HeldRoom, before: HeldRoom): HeldRoom['question'] {
  if (isSpeakingRole(before.myRole) && isSpeakingRole(now.myRole)) return now.question
  const isSeated = before.myRole === 'listener' && now.myRole === 'speaker'
  return isSeated && now.micState === 'off' ? 'seated' : null
}

const waitsForMic = ({ seats, myId }: LiveFields) =>
  seats.some(({ userId, handRaised }) => userId === myId && handRaised)

/** What others did to who speaks, thinks so or wants to, and has to be known at once: a source text. */
export function micNews(now: LiveFields, before: LiveFields): string | null {
  if (now.room?.code !== before.room?.code) return null
  if (now.myRole === 'host' && before.myRole && before.myRole !== 'host') return '你现在是房主'
  const isOnMic = isSpeakingRole(now.myRole)
  if (isOnMic && now.micState === 'muted' && before.micState !== 'muted') return '主持人已将你闭麦'
  if (isSpeakingRole(before.myRole) && !isOnMic) return '你已下麦,其他人听不到你了'
  // A seat is told before the role that goes with it.
  const isSeated = now.seats.some(({ userId, role }) => userId === now.myId && isSpeakingRole(role))
  const isTurnedDown = now.wantsToSpeak && waitsForMic(before) && !waitsForMic(now) && !isSeated
  return isTurnedDown ? '主持人放下了你的手,这次先不上麦' : null
}
