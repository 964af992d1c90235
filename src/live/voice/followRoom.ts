import type { HeldRoom } from '../store/state'
import { getLiveVoice } from './voiceEngine'

/**
 * Takes part in the held room's voice channel, whether its screen shows or not: a manager's mute
 * also holds for somebody who looks at another screen.
 */
export function followRoom({ rtc, micState }: HeldRoom, before: HeldRoom): void {
  const voice = getLiveVoice()
  const isOff = micState !== 'on'
  if (isOff !== (before.micState !== 'on')) voice.setSilent('off', isOff)
  if (!rtc || rtc === before.rtc) return
  const { appId = '', channel, token, uid, role } = rtc
  voice.setSilent('listener', role !== 'host')
  if (channel === before.rtc?.channel) voice.renewToken(token)
  void voice.join({ appId, channel, token, uid })
}
