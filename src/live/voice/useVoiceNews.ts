import { useEffect, useEffectEvent } from 'react'
import { useChat } from '../../chat/store/useChat'
import { useT } from '../../i18n/i18n'
import { showMessage } from '../../ui/dialogs'
import { toast } from '../../ui/toast'
import { micNotice } from '../store/speaking'
import type { LiveFields } from '../store/state'
import { useLive } from '../useLive'
import { getLiveVoice } from './voiceEngine'

const SHOWN_MS = 3000

const FAILURES = {
  denied: '没有麦克风权限,其他人听不到你。请在浏览器或系统设置里允许使用麦克风,再打开麦克风。',
  missing: '没有找到可用的麦克风,其他人听不到你。请检查设备,再打开麦克风。',
}

/**
 * Shows on every screen why the microphone did not open, and toasts when a manager changes it. A toast
 * and not a question, so that managers can't interrupt what the user does elsewhere. Also mutes the
 * people whom the user has blocked.
 */
export function useVoiceNews(isRoomInFront: boolean) {
  const t = useT()
  const notify = useEffectEvent((now: LiveFields, before: LiveFields) => {
    const isAsked = now.question === 'seated' && before.question !== 'seated'
    const notice = micNotice(now, before)
    if (notice) toast(t(notice), SHOWN_MS)
    else if (isAsked && !isRoomInFront) toast(t('你已在麦上,回到直播间可以打开麦克风'), SHOWN_MS)
  })
  useEffect(() => useLive.subscribe((now, before) => notify(now, before)), [])

  const failure = useLive((live) => live.micFailure)
  useEffect(() => {
    if (!failure) return
    useLive.setState({ micFailure: null })
    void showMessage(t('麦克风没有打开'), t(FAILURES[failure]))
  }, [failure, t])

  const blockedIds = useChat((chat) => chat.blockedIds)
  useEffect(() => {
    const mute = (isMuted: boolean) => {
      for (const userId of blockedIds) getLiveVoice().muteRemote(userId, isMuted)
    }
    mute(true)
    return () => mute(false)
  }, [blockedIds])
}
