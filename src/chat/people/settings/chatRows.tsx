/*
 * Provides rows for a conversation's settings. `ActionRow` runs an action at once or after a
 * confirmation, and `ClearRow` builds on it to clear the history through the chat store.
 * `NoticeSwitches` shows the muted and pinned flags from the store and passes changes back to it,
 * keeping no copy of its own.
 */
import { StyleSheet } from 'react-native'
import { useT } from '../../../i18n/i18n'
import { askToConfirm, showMessage } from '../../../ui/dialogs'
import { SwitchRow } from '../../../ui/rows'
import { Text } from '../../../ui/Text'
import { Touch } from '../../../ui/Touch'
import { color, ff, S } from '../../../ui/theme'
import { chatOf } from '../../store/conversationEdits'
import { useChat } from '../../store/useChat'

/**
 * Source texts, translated by `ActionRow` when it asks. `ClearRow` also uses the title as the
 * label of its row.
 */
type Question = readonly [title: string, message: string, yes: string]

type Props = {
  /** Source texts. */
  label: string
  /**
   * Without a question, a press runs the action at once.
   */
  ask?: Question
  isRed?: boolean
  onPress: () => void
}

/** A destructive action in its own card. */
export function ActionRow({ label, ask, isRed, onPress }: Props) {
  const t = useT()

  async function press() {
    // The empty strings just keep the destructuring valid. They are not shown, because `!ask` ends
    // the condition before the dialog is called.
    const [title, message, confirmLabel] = ask ?? ['', '', '']
    if (
      !ask ||
      (await askToConfirm(t(title), t(message), t(confirmLabel), { style: 'destructive' }))
    )
      onPress()
  }

  return (
    <Touch onPress={press} style={styles.card}>
      <Text style={[styles.label, isRed && S.red]}>{t(label)}</Text>
    </Touch>
  )
}

/** Clears the history of a conversation, for this user only. */
export function ClearRow({ convId, ask }: { convId: number; ask: Question }) {
  async function clear() {
    // The store reports failure through the result, so it has to be checked here.
    const isDone = await useChat.getState().clearHistory(convId)
    if (!isDone) void showMessage('操作失败', '请稍后重试')
  }
  return <ActionRow label={ask[0]} ask={ask} onPress={() => void clear()} />
}

/** The switches for notifications and pinning. */
export function NoticeSwitches({ convId }: { convId: number }) {
  const t = useT()
  // The conversation may not be in the store, and then both flags are undefined.
  const { pinned, muted } = useChat(chatOf(convId)) ?? {}
  const { pin, mute } = useChat.getState()
  return (
    <>
      <SwitchRow
        title={t('消息免打扰')}
        value={muted}
        onChange={(value) => void mute(convId, value)}
      />
      <SwitchRow
        title={t('置顶聊天')}
        value={pinned}
        onChange={(value) => void pin(convId, value)}
      />
    </>
  )
}

const styles = StyleSheet.create({
  card: { ...S.card, alignItems: 'center' },
  label: { fontFamily: ff.bodyMed, fontSize: 15, color: color.text },
})
