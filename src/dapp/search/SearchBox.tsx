import type { ReactNode } from 'react'
import { StyleSheet, type TextInputProps, View } from 'react-native'
import { Icon } from '../../ui/Icon'
import { TextInput } from '../../ui/TextInput'
import { theme } from '../../ui/theme'

/** A field for words or an address; `children` stand at its end. */
export function SearchBox({ children, ...field }: TextInputProps & { children?: ReactNode }) {
  return (
    <View style={styles.box}>
      <Icon name="compass" size={18} color={theme.color.muted} />
      <TextInput
        autoCapitalize="none"
        autoCorrect={false}
        spellCheck={false}
        accessibilityLabel={field.placeholder}
        {...field}
        style={styles.input}
      />
      {children}
    </View>
  )
}

const styles = StyleSheet.create({
  box: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    height: 44,
    paddingHorizontal: 14,
    borderRadius: theme.radius.pill,
    backgroundColor: theme.color.surface,
    borderWidth: 1,
    borderColor: theme.color.border,
  },
  input: { flex: 1, minWidth: 0, height: '100%', fontSize: 15, color: theme.color.text },
})
