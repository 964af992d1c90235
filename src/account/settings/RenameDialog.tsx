/*
 * Asks for a new wallet name and saves it through the session. The draft lives here until it is
 * saved, and useBusy locks the input and buttons meanwhile. The dialog closes only once the
 * renaming has succeeded, so a failure leaves the typed name in place for another try.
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
import { useSession } from '../session'

/**
 * Counted in UTF-16 units, as length and slice do, so many emoji count as two.
 */
const MAX_LENGTH = 64

type Props = { walletId: number; name: string; onClose: () => void }

export function RenameDialog({ walletId, name, onClose }: Props) {
  const t = useT()
  // A longer name is cut from the start: one of 70 units opens as its first 64, and the counter
  // reads 64/64.
  const [draft, setDraft] = useState(name.slice(0, MAX_LENGTH))
  const { busy, run } = useBusy()
  const isEmpty = draft.trim() === ''

  const save = () =>
    run(async () => {
      // The keyboard's submit key also calls save and isn't stopped by the disabled button, so a
      // blank name has to be caught here.
      if (isEmpty) return
      await useSession.getState().renameWallet(walletId, draft)
      onClose()
    }, '改名失败')

  // Closing is ignored while saving, so the dialog can't vanish before the result is known.
  return (
    <DialogCard keepOpen onClose={() => !busy && onClose()}>
      <Text style={styles.title}>{t('重命名钱包')}</Text>
      <TextInput
        style={S.input}
        value={draft}
        onChangeText={(typed) => setDraft(typed.slice(0, MAX_LENGTH))}
        onSubmitEditing={save}
        placeholder={t('输入新的钱包名称')}
        maxLength={MAX_LENGTH}
        editable={!busy}
        autoFocus
        testID="wallet-name"
      />
      <Text style={styles.count}>{`${draft.length}/${MAX_LENGTH}`}</Text>
      <View style={styles.buttons}>
        <View style={{ flex: 1 }}>
          <GradientButton tone="quiet" label={t('取消')} disabled={busy} onPress={onClose} />
        </View>
        <View style={{ flex: 1 }}>
          <GradientButton label={t('保存')} disabled={isEmpty} loading={busy} onPress={save} />
        </View>
      </View>
    </DialogCard>
  )
}

const styles = StyleSheet.create({
  title: { fontFamily: ff.bold, fontSize: 18, color: color.text, marginBottom: 14 },
  count: { alignSelf: 'flex-end', fontSize: 12, color: color.muted, marginTop: 6 },
  buttons: { flexDirection: 'row', gap: 10, marginTop: 14 },
})
