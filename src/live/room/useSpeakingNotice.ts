import AsyncStorage from '@react-native-async-storage/async-storage'
import { useEffect, useEffectEvent } from 'react'
import { useT } from '../../i18n/i18n'
import { Alert } from '../../platform/alert'
import { useLive } from '../useLive'
import { useAttempt } from './useAttempt'

const KEY = 'vx_live_mic_notice_v1'
const NOTICE = '上麦后你的说话声会被直播间内其他人听到。请遵守社区公约、文明发言。'

const remember = () => AsyncStorage.setItem(KEY, '1').catch(() => {}) // Shown once more, then.

/** Before the first word on this device: everybody in the room will hear it. */
export function useSpeakingNotice() {
  const t = useT()
  return async (speak: () => void) => {
    const isKnown = await AsyncStorage.getItem(KEY).catch(() => null)
    if (isKnown) return speak()
    const confirm = () => {
      void remember()
      speak()
    }
    Alert.alert(t('开始发言'), t(NOTICE), [
      { text: t('取消'), style: 'cancel' },
      { text: t('知道了,上麦'), onPress: confirm },
    ])
  }
}

/** Whoever is brought to the mic hears of it, and switches the microphone on themselves. */
export function useSeatOffer() {
  const t = useT()
  const attempt = useAttempt()
  const offer = useEffectEvent((toggleMic: (on: boolean) => Promise<boolean>) => {
    const speak = () => {
      void remember()
      void attempt(toggleMic(true))
    }
    Alert.alert(t('你已在麦上'), t(NOTICE), [
      { text: t('稍后'), style: 'cancel' },
      { text: t('打开麦克风'), onPress: speak },
    ])
  })
  useEffect(
    () =>
      useLive.subscribe(({ myRole, micState, micTap, toggleMic }, before) => {
        const isSeated = before.myRole === 'listener' && myRole === 'speaker'
        if (isSeated && micState === 'off' && !micTap) offer(toggleMic)
      }),
    [],
  )
}
