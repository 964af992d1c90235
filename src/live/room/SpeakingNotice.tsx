/*
 * Asks the user to confirm before speaking or taking over a room. The store's `question` decides
 * whether and which dialog appears, and answerQuestion receives the decision.
 */
import { StyleSheet } from 'react-native'
import { useT } from '../../i18n/i18n'
import { DialogCard } from '../../ui/DialogCard'
import { Heading, Text } from '../../ui/Text'
import { color, ff } from '../../ui/theme'
import { useDebounced } from '../../ui/useDebounced'
import { GradientButton } from '../../ui/walletKit'
import { useLive } from '../useLive'
import { useAttempt } from './useAttempt'

const CONSEQUENCES = '上麦后你的说话声会被直播间内其他人听到。请遵守社区公约、文明发言。'
/**
 * The keys are the values that `question` can have, so a new kind of question needs an entry here.
 */
const questions = {
  start: { title: '开始发言', text: CONSEQUENCES, no: '取消', yes: '知道了,上麦' },
  seated: { title: '你已在麦上', text: CONSEQUENCES, no: '稍后', yes: '打开麦克风' },
  lead: {
    title: '房主想把直播间交给你',
    text: '同意后由你负责这个直播间,标题、公告和链接也会算在你名下。',
    no: '拒绝',
    yes: '同意',
  },
} as const

/**
 * In milliseconds. A question that appears or changes keeps the confirm button disabled this long,
 * as the debounced value still holds the previous one.
 */
const SETTLE_MS = 500

/** Explains the consequences before the user speaks in a room or becomes its host. */
export function SpeakingNotice() {
  const t = useT()
  const attempt = useAttempt()
  const question = useLive((live) => live.question)
  const answer = useLive((live) => live.answerQuestion)
  // The question can appear at any moment, so a tap counts only after a short delay.
  const isRead = useDebounced(question ?? '', SETTLE_MS) === question
  if (!question) return null

  const { title, text, no, yes } = questions[question]
  // Closing the dialog counts as a refusal, just like the quiet button. Refusing works at once,
  // without the delay.
  const close = () => void answer(false)
  return (
    <DialogCard keepOpen onClose={close} style={styles.card}>
      <Heading style={styles.title}>{t(title)}</Heading>
      <Text style={styles.text}>{t(text)}</Text>
      <GradientButton
        label={t(yes)}
        disabled={!isRead}
        onPress={() => void attempt(answer(true))}
      />
      <GradientButton tone="quiet" label={t(no)} onPress={close} />
    </DialogCard>
  )
}

const styles = StyleSheet.create({
  card: { gap: 10 },
  title: { fontFamily: ff.bold, fontSize: 18, textAlign: 'center', color: color.text },
  text: { marginBottom: 6, fontSize: 14, lineHeight: 20, textAlign: 'center', color: color.muted },
})
