import { StyleSheet } from 'react-native'
import { useT } from '../../i18n/i18n'
import { DialogCard } from '../../ui/DialogCard'
import { Text } from '../../ui/Text'
import { type Palette, theme, useThemedStyles } from '../../ui/theme'
import { GradientButton } from '../../ui/walletKit'
import { useLive } from '../useLive'
import { useAttempt } from './useAttempt'

const questions = {
  start: { title: '开始发言', no: '取消', yes: '知道了,上麦' },
  seated: { title: '你已在麦上', no: '稍后', yes: '打开麦克风' },
} as const

/** Says who will hear the user before the microphone opens. */
export function SpeakingNotice() {
  const t = useT()
  const styles = useThemedStyles(makeStyles)
  const attempt = useAttempt()
  const question = useLive((live) => live.micQuestion)
  const answer = useLive((live) => live.answerMicQuestion)
  if (!question) return null

  const { title, no, yes } = questions[question]
  const close = () => void answer(false)
  return (
    <DialogCard keepOpen onClose={close} style={styles.card}>
      <Text role="heading" style={styles.title}>
        {t(title)}
      </Text>
      <Text style={styles.text}>
        {t('上麦后你的说话声会被直播间内其他人听到。请遵守社区公约、文明发言。')}
      </Text>
      <GradientButton label={t(yes)} onPress={() => void attempt(answer(true))} />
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
