/*
 * Lets the user edit a private name for one conversation. The field starts with the current
 * remark, and saving sends the trimmed text with `Im.setRemark`. The chat store is patched after
 * that request has succeeded, so a failure leaves the shown name as it was and the dialog open for
 * another try.
 */
import { useState } from 'react'
import { KeyboardAvoidingView, StyleSheet } from 'react-native'
import { Im } from '../../../api/im'
import { useT } from '../../../i18n/i18n'
import { Alert } from '../../../platform/alert'
import { DialogCard } from '../../../social/kit/DialogCard'
import { useBusy } from '../../../social/kit/useBusy'
import { Text } from '../../../ui/Text'
import { TextInput } from '../../../ui/TextInput'
import { S, theme } from '../../../ui/theme'
import { GradientButton } from '../../../ui/walletKit'
import { changeConversation } from '../../store/conversationEdits'
import { TEXT_LIMITS } from '../../store/groupRecords'
import { useChat } from '../../store/useChat'

type Props = { convId: number; remark: string; onClose: () => void }

/** The user's own name for somebody. What was typed stays until it is saved. */
export function RemarkDialog({ convId, remark, onClose }: Props) {
  const t = useT()
  // The prop only seeds the state: a remark that changes while the dialog is open does not
  // overwrite what is being typed.
  const [typed, setTyped] = useState(remark)
  const { busy, run } = useBusy()

  const save = () =>
    run(async () => {
      // " Bo " is saved as "Bo", and a field of spaces becomes an empty string, which is sent as
      // such.
      const saved = typed.trim()
      try {
        await Im.setRemark(convId, saved)
      } catch {
        // Returning here skips the store change and `onClose`.
        return Alert.alert(t('保存失败'), t('请稍后重试'))
      }
      // An empty name is stored as null. For instance, `chatName` then falls through to the
      // display name.
      useChat.setState(changeConversation(convId, { remark: saved || null }))
      // Not awaited, so the dialog closes without waiting for the list.
      void useChat.getState().loadConversations()
      onClose()
    })

  return (
    <DialogCard onClose={onClose}>
      <KeyboardAvoidingView behavior="padding" style={styles.body}>
        <Text role="heading" style={styles.heading}>
          {t('设置备注')}
        </Text>
        <TextInput
          autoFocus
          value={typed}
          onChangeText={setTyped}
          maxLength={TEXT_LIMITS.remark}
          placeholder={t('备注名(仅自己可见)')}
          aria-label={t('设置备注')}
          style={S.input}
        />
        <GradientButton label={t('保存')} height={46} loading={busy} onPress={save} />
      </KeyboardAvoidingView>
    </DialogCard>
  )
}

const styles = StyleSheet.create({
  body: { gap: 16, paddingTop: 12 },
  heading: { fontSize: 17, fontWeight: '700', textAlign: 'center', color: theme.color.text },
})
