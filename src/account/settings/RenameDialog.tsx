import { useRef, useState } from 'react'
import {
  ActivityIndicator,
  KeyboardAvoidingView,
  Modal,
  Pressable,
  StyleSheet,
  View,
} from 'react-native'
import { useT } from '../../i18n/i18n'
import { Alert } from '../../platform/alert'
import { Text } from '../../ui/Text'
import { TextInput } from '../../ui/TextInput'
import { S, theme } from '../../ui/theme'
import { reasonOf } from '../reasonOf'
import { useSession } from '../session'

const MAX_LENGTH = 64

type Props = { walletId: number; name: string; onClose: () => void }

export function RenameDialog({ walletId, name, onClose }: Props) {
  const t = useT()
  const [draft, setDraft] = useState(name.slice(0, MAX_LENGTH))
  const [busy, setBusy] = useState(false)
  const running = useRef(false)
  const ready = !busy && draft.trim() !== ''

  async function save() {
    if (!ready || running.current) return
    running.current = true
    setBusy(true)
    try {
      await useSession.getState().renameWallet(walletId, draft)
      onClose()
    } catch (err) {
      Alert.alert(t('改名失败'), reasonOf(err), [{ text: t('我知道了') }])
    }
    running.current = false
    setBusy(false)
  }

  return (
    <Modal
      visible
      transparent
      animationType="fade"
      statusBarTranslucent
      onRequestClose={() => {
        if (!busy) onClose()
      }}
    >
      <KeyboardAvoidingView behavior="padding" style={styles.backdrop}>
        <View style={S.modal}>
          <Text style={styles.title}>{t('重命名钱包')}</Text>
          <TextInput
            style={S.input}
            value={draft}
            onChangeText={(typed) => setDraft(typed.slice(0, MAX_LENGTH))}
            onSubmitEditing={() => void save()}
            placeholder={t('输入新的钱包名称')}
            maxLength={MAX_LENGTH}
            editable={!busy}
            autoFocus
            testID="wallet-name"
          />
          <Text style={styles.count}>{`${draft.length}/${MAX_LENGTH}`}</Text>
          <View style={styles.buttons}>
            <Pressable
              style={[S.btn, S.btnGhost, styles.button]}
              disabled={busy}
              accessibilityRole="button"
              onPress={onClose}
            >
              <Text style={S.btnGhostText}>{t('取消')}</Text>
            </Pressable>
            <Pressable
              style={[S.btn, styles.button, !ready && S.btnDisabled]}
              disabled={!ready}
              accessibilityRole="button"
              onPress={() => void save()}
              testID="wallet-name-save"
            >
              {busy ? (
                <ActivityIndicator color="#fff" size={18} />
              ) : (
                <Text style={S.btnText}>{t('保存')}</Text>
              )}
            </Pressable>
          </View>
        </View>
      </KeyboardAvoidingView>
    </Modal>
  )
}

const styles = StyleSheet.create({
  backdrop: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: 'rgba(8,16,32,0.55)',
  },
  title: {
    fontFamily: theme.ff.bold,
    fontSize: 18,
    color: theme.color.text,
    marginBottom: 14,
  },
  count: { alignSelf: 'flex-end', fontSize: 12, color: theme.color.muted, marginTop: 6 },
  buttons: { flexDirection: 'row', gap: 10, marginTop: 14 },
  button: { flex: 1, width: undefined },
})
