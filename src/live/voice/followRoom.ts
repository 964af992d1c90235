import type { CurrentRoom } from '../store/state'
import { getLiveVoice } from './voiceEngine'

/**
 * Connects the voice engine to the current room, even while another screen is shown: a mute by a manager
 * must apply there, too.
 */
export function followRoom({ rtc, micState }: CurrentRoom, before: CurrentRoom): void {
  const voice = getLiveVoice()
  const isOff = micState !== 'on'
  if (isOff !== (before.micState !== 'on')) voice.setSilent('off', isOff)
  if (!rtc || rtc === before.rtc) return
  const { appId = '', channel, token, uid, role } = rtc
  voice.setSilent('listener', role !== 'host')
  if (channel === before.rtc?.channel) voice.renewToken(token)
  void voice.join({ appId, channel, token, uid })
}
