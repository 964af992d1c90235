/*
 * Puts an icon, a text input, a clear button and the caller's own content into one rounded box.
 * The caller owns the text: typing and clearing both report through `onChangeText`, and the clear
 * button goes away once an empty `value` comes back.
 */
import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, type TextInputProps, View, type ViewStyle } from 'react-native'
import { useT } from '../i18n/i18n'
import { Icon, type IconName } from './Icon'
import { TextInput } from './TextInput'
import { Touch } from './Touch'
import { centred, color, inRow, theme } from './theme'

/**
 * `style` is left out of the input's props because here it applies to the box.
 */
type Props = Omit<TextInputProps, 'style'> & {
  value: string
  onChangeText: (text: string) => void
  /** Translated. */
  placeholder: string
  icon?: IconName
  style?: StyleProp<ViewStyle>
  /** Displayed at the end of the field. */
  children?: ReactNode
}

/** A search field. */
export function SearchField({ icon = 'search', style, children, ...field }: Props) {
  const t = useT()
  // Callers can override the props before the spread, such as `returnKeyType`, but not the input's
  // style after it.
  return (
    <View style={[styles.box, style]}>
      <Icon name={icon} size={18} color={color.muted} />
      <TextInput
        verbatim
        returnKeyType="search"
        aria-label={field.placeholder}
        {...field}
        style={styles.input}
      />
      {!!field.value && (
        <Touch aria-label={t('清空')} onPress={() => field.onChangeText('')} style={styles.clear}>
          <Icon name="close" size={16} color={color.muted} />
        </Touch>
      )}
      {children}
    </View>
  )
}

/** Margins for a field above a list. */
export const overList = { marginHorizontal: 16, marginVertical: 8 }

/**
 * The clear button's height of 42 is the box's 44 less its border of 1 above and below.
 */
const styles = StyleSheet.create({
  box: {
    ...inRow,
    gap: 8,
    height: 44,
    paddingStart: 14,
    borderRadius: theme.radius.pill,
    backgroundColor: color.surface,
    borderWidth: 1,
    borderColor: color.border,
  },
  input: { flex: 1, minWidth: 0, height: '100%', paddingEnd: 10, fontSize: 15, color: color.text },
  clear: { ...centred, width: 40, height: 42 },
})
