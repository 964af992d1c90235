import AsyncStorage from '@react-native-async-storage/async-storage'
import { isSpeakingRole } from './records'
import type { CurrentRoom, LiveFields } from './state'

const KEY = 'vx_live_mic_notice_v1'

/** Remembers on this device that the user has read who can hear them in a room. */
export const speakingNotice = {
  isRead: () =>
    AsyncStorage.getItem(KEY).then(
      (value) => !!value,
      () => false,
    ),
  /** If this fails, the notice is shown again. */
  markRead: () => void AsyncStorage.setItem(KEY, '1').catch(() => {}),
}

/** Returns the question to show after the user's role has changed. */
export function questionAfterRoleChange(
  now: CurrentRoom,
  before: CurrentRoom,
): CurrentRoom['question'] {
  if (isSpeakingRole(before.myRole) && isSpeakingRole(now.myRole)) return now.question
  const isSeated = before.myRole === 'listener' && now.myRole === 'speaker'
  return isSeated && now.micState === 'off' ? 'seated' : null
}

const hasHandRaised = ({ seats, myId }: LiveFields) =>
  seats.some(({ userId, handRaised }) => userId === myId && handRaised)

/** Returns a source text if somebody else has changed the user's role, microphone or raised hand. */
export function micNotice(now: LiveFields, before: LiveFields): string | null {
  if (now.room?.code !== before.room?.code) return null
  if (now.myRole === 'host' && before.myRole && before.myRole !== 'host') return '你现在是房主'
  const isOnMic = isSpeakingRole(now.myRole)
  if (isOnMic && now.micState === 'muted' && before.micState !== 'muted') return '主持人已将你闭麦'
  if (isSpeakingRole(before.myRole) && !isOnMic) return '你已下麦,其他人听不到你了'
  // The list of seats is updated before the role.
  const isSeated = now.seats.some(({ userId, role }) => userId === now.myId && isSpeakingRole(role))
  const isDeclined = now.wantsToSpeak && hasHandRaised(before) && !hasHandRaised(now) && !isSeated
  return isDeclined ? '主持人放下了你的手,这次先不上麦' : null
}
