import AsyncStorage from '@react-native-async-storage/async-storage'
import { useEffect } from 'react'
import { StyleSheet } from 'react-native'
import { create } from 'zustand'
import { useT } from '../../i18n/i18n'
import { DialogCard } from '../../ui/DialogCard'
import { Text } from '../../ui/Text'
import { type Palette, theme, useThemedStyles } from '../../ui/theme'
import { GradientButton } from '../../ui/walletKit'
import { useLive } from '../useLive'
import { useAttempt } from './useAttempt'

const KEY = 'vx_live_mic_notice_v1'

const questions = {
  start: { title: '开始发言', no: '取消', yes: '知道了,上麦' },
  seated: { title: '你已在麦上', no: '稍后', yes: '打开麦克风' },
} as const

type Asked = { question: 'start'; speak: () => void } | { question: 'seated' }

const useAsked = create<{ asked: Asked | null }>()(() => ({ asked: null }))

/** Before the first word on this device: everybody in the room will hear it. */
export async function beforeSpeaking(speak: () => void) {
  const isKnown = await AsyncStorage.getItem(KEY).catch(() => null)
  if (isKnown) speak()
  else useAsked.setState({ asked: { question: 'start', speak } })
}

/**
 * Says who will hear the user before the microphone opens, and tells whoever is brought to the mic.
 * The question goes with the seat or the room that it is about.
 */
export function SpeakingNotice() {
  const t = useT()
  const styles = useThemedStyles(makeStyles)
  const attempt = useAttempt()
  const asked = useAsked((state) => state.asked)
  useEffect(
    () =>
      useLive.subscribe(({ myRole, micState, micTap }, before) => {
        if (myRole === before.myRole) return
        const isSeated = before.myRole === 'listener' && myRole === 'speaker'
        const isOffered = isSeated && micState === 'off' && !micTap
        useAsked.setState({ asked: isOffered ? { question: 'seated' } : null })
      }),
    [],
  )
  if (!asked) return null

  const { title, no, yes } = questions[asked.question]
  const close = () => useAsked.setState({ asked: null })
  const confirm = () => {
    close()
    AsyncStorage.setItem(KEY, '1').catch(() => {}) // Shown once more, then.
    if (asked.question === 'start') asked.speak()
    else void attempt(useLive.getState().toggleMic(true))
  }
  return (
    <DialogCard keepOpen onClose={close} style={styles.card}>
      <Text role="heading" style={styles.title}>
        {t(title)}
      </Text>
      <Text style={styles.text}>
        {t('上麦后你的说话声会被直播间内其他人听到。请遵守社区公约、文明发言。')}
      </Text>
      <GradientButton label={t(yes)} onPress={confirm} />
      <GradientButton tone="quiet" label={t(no)} onPress={close} />
    </DialogCard>
  )
}

const makeStyles = (color: Palette) =>
  StyleSheet.create({
    card: { gap: 10 },
    title: { fontFamily: theme.ff.bold, fontSize: 18, textAlign: 'center', color: color.text },
    text: {
      marginBottom: 6,
      fontSize: 14,
      lineHeight: 20,
      textAlign: 'center',
      color: color.muted,
    },
  })
