/*
 * Lets the user type a new label and choose its colour. The text is kept here and is lost when the
 * dialog unmounts, while the colour belongs to the owner. Adding reports the trimmed text and
 * closes the dialog; cancelling only closes it.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useT } from '../../../i18n/i18n'
import { Text } from '../../../ui/Text'
import { TextInput } from '../../../ui/TextInput'
import { Touch } from '../../../ui/Touch'
import { Swatches } from './Swatches'

type Props = {
  color: string
  /**
   * Called at each tap on a swatch, not just on adding, so cancelling does not take the choice
   * back.
   */
  onColor: (color: string) => void
  onClose: () => void
  /**
   * Receives text that is trimmed, not empty and at most 60 characters long. It is called before
   * onClose.
   */
  onAdd: (text: string) => void
}

/** Asks for the text of a new label. */
export function LabelDialog({ color, onColor, onClose, onAdd }: Props) {
  const t = useT()
  const [text, setText] = useState('')

  // Text of only spaces closes the dialog without adding a label, since an empty label would be
  // hard to see or grab on the canvas.
  const add = () => {
    if (text.trim()) onAdd(text.trim())
    onClose()
  }

  return (
    <View style={styles.layer}>
      <View role="dialog" aria-label={t('添加文字')} style={styles.card}>
        <Text style={styles.title}>{t('添加文字')}</Text>
        <TextInput
          autoFocus
          value={text}
          onChangeText={setText}
          maxLength={60}
          placeholder={t('输入文字')}
          placeholderTextColor="rgba(255,255,255,0.45)"
          style={styles.field}
        />
        <Swatches color={color} onChoose={onColor} />
        <View style={styles.buttons}>
          <Touch onPress={onClose} style={styles.button}>
            <Text style={styles.label}>{t('取消')}</Text>
          </Touch>
          <Touch onPress={add} style={[styles.button, styles.main]}>
            <Text style={styles.label}>{t('添加')}</Text>
          </Touch>
        </View>
      </View>
    </View>
  )
}

/**
 * The layer fills its parent, so the dialog covers whatever the parent renders before it and dims
 * it.
 */
const styles = StyleSheet.create({
  layer: {
    ...StyleSheet.absoluteFill,
    justifyContent: 'center',
    padding: 24,
    backgroundColor: 'rgba(0,0,0,0.6)',
  },
  card: { gap: 16, padding: 20, borderRadius: 18, backgroundColor: '#1C2029' },
  title: { color: '#fff', fontSize: 18, fontWeight: '700' },
  field: {
    color: '#fff',
    fontSize: 16,
    paddingHorizontal: 14,
    paddingVertical: 12,
    borderRadius: 10,
    backgroundColor: 'rgba(255,255,255,0.1)',
  },
  buttons: { flexDirection: 'row', gap: 12 },
  button: {
    flex: 1,
    alignItems: 'center',
    paddingVertical: 12,
    borderRadius: 12,
    backgroundColor: 'rgba(255,255,255,0.14)',
  },
  main: { backgroundColor: '#0A84FF' },
  label: { color: '#fff', fontSize: 15, fontWeight: '600' },
})
