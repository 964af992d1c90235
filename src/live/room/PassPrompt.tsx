/*
 * Asks for a room's password in a dialog and hands it to onEnter. The typed text stays in local
 * state, and closing or cancelling calls onCancel. Nothing here judges the password; the parent
 * decides when the prompt disappears.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { DialogCard } from '../../ui/DialogCard'
import { Text } from '../../ui/Text'
import { TextInput } from '../../ui/TextInput'
import { color, ff, S } from '../../ui/theme'
import { useBusy } from '../../ui/useBusy'
import { GradientButton } from '../../ui/walletKit'

type Props = {
  onCancel: () => void
  onEnter: (pass: string) => Promise<void>
}

/** Asks for the password of a room. */
export function PassPrompt({ onCancel, onEnter }: Props) {
  const t = useT()
  const [typed, setTyped] = useState('')
  const { busy, run } = useBusy()
  // The field keeps what was typed, while the check and the request use the trimmed text: " ab "
  // is sent as "ab", and spaces alone count as nothing.
  const pass = typed.trim()

  // The keyboard's go key calls this too and ignores the button's disabled state, so the empty
  // case is checked again. The inner function settles only when onEnter does, which lets `busy`
  // cover the whole request.
  const enter = () => run(async () => pass && onEnter(pass))

  return (
    <DialogCard keepOpen onClose={onCancel}>
      <Text style={styles.title}>{t('需要进入口令')}</Text>
      <Text style={styles.hint}>{t('该房间已加密,请输入房主提供的进入口令')}</Text>
      <TextInput
        autoFocus
        secureTextEntry
        verbatim
        returnKeyType="go"
        testID="room-pass"
        placeholder={t('进入口令')}
        value={typed}
        onChangeText={setTyped}
        onSubmitEditing={enter}
        style={S.input}
      />
      <View style={styles.buttons}>
        <View style={{ flex: 1 }}>
          <GradientButton tone="quiet" label={t('取消')} onPress={onCancel} />
        </View>
        <View style={{ flex: 1.6 }}>
          <GradientButton label={t('进入房间')} disabled={!pass} loading={busy} onPress={enter} />
        </View>
      </View>
    </DialogCard>
  )
}

/**
 * The buttons share the row at 1 to 1.6, so entering gets the wider one.
 */
const styles = StyleSheet.create({
  title: { fontFamily: ff.bold, fontSize: 18, color: color.text },
  hint: { marginTop: 6, marginBottom: 14, fontSize: 14, lineHeight: 20, color: color.muted },
  buttons: { flexDirection: 'row', gap: 10, marginTop: 16 },
})
