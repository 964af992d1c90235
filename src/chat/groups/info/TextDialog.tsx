/*
 * Edits one text of a conversation in a dialog. The field decides the heading, length limit,
 * keyboard and height of the input. What is typed lives here until it is saved, and the caller
 * hears of it through `onSaved`, after which it has to close the dialog itself.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useT } from '../../../i18n/i18n'
import { DialogCard } from '../../../ui/DialogCard'
import { Heading, Text } from '../../../ui/Text'
import { TextInput } from '../../../ui/TextInput'
import { Touch } from '../../../ui/Touch'
import { centred, color, S } from '../../../ui/theme'
import { useBusy } from '../../../ui/useBusy'
import { GradientButton } from '../../../ui/walletKit'
import { TEXT_LIMITS } from '../../store/groupRecords'
import { HEADINGS, saveText, type TextField } from './groupTexts'

type Props = {
  convId: number
  field: TextField
  text: string
  /** Source texts that replace the defaults. */
  heading?: string
  placeholder?: string
  onClose: () => void
  onSaved: () => void
}

/**
 * Fields that get a taller input with several lines; the others stay on one line.
 */
const LONG: readonly TextField[] = ['intro', 'announcement', 'aiWelcome']

/** Edits a text of a chat. The input stays until it is saved. */
export function TextDialog({
  convId,
  field,
  text,
  heading = HEADINGS[field],
  placeholder = '请输入',
  onClose,
  onSaved,
}: Props) {
  const t = useT()
  // `text` is only the starting value. A later change of the prop doesn't replace what was typed,
  // so the dialog has to be mounted anew for another field.
  const [typed, setTyped] = useState(text)
  const { busy, run } = useBusy()
  // A link gets the URL keyboard, a sample address as placeholder and no automatic capitals, which
  // would spoil what is typed.
  const isLink = field === 'dappUrl'
  const isLong = LONG.includes(field)

  const save = () =>
    run(async () => {
      // Spaces at both ends are dropped. An intro of only spaces is saved as an empty text,
      // whereas a title like that keeps the save button disabled.
      await saveText(convId, field, typed.trim())
      // Skipped if saving throws, so the dialog stays open with the typed text and the user can
      // try again.
      onSaved()
    }, '保存失败')

  return (
    <DialogCard keepOpen onClose={onClose} style={{ gap: 16 }}>
      <Heading style={styles.heading}>{t(heading)}</Heading>
      <TextInput
        autoFocus
        value={typed}
        onChangeText={setTyped}
        maxLength={TEXT_LIMITS[field]}
        multiline={isLong}
        placeholder={isLink ? 'https://...' : t(placeholder)}
        aria-label={t(heading)}
        keyboardType={isLink ? 'url' : 'default'}
        autoCapitalize={isLink ? 'none' : 'sentences'}
        style={[S.input, isLong && styles.long]}
      />
      <View style={styles.buttons}>
        <Touch onPress={onClose} style={styles.cancel}>
          <Text style={S.btnGhostText}>{t('取消')}</Text>
        </Touch>
        <GradientButton
          label={t('保存')}
          height={46}
          loading={busy}
          // Only the name of a group is required.
          disabled={field === 'title' && !typed.trim()}
          onPress={save}
          style={{ flex: 1 }}
        />
      </View>
    </DialogCard>
  )
}

const styles = StyleSheet.create({
  heading: { fontSize: 18, fontWeight: '700', textAlign: 'center', color: color.text },
  long: { height: 130, textAlignVertical: 'top' },
  buttons: { flexDirection: 'row', gap: 12 },
  cancel: { ...centred, flex: 1, borderRadius: 999, backgroundColor: color.surface2 },
})
