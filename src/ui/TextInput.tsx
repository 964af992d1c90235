import type { Ref } from 'react'
import { TextInput as NativeTextInput, type TextInputProps } from 'react-native'
import { textStart } from '../platform/layoutDirection'
import { korriPalette, theme } from './theme'

/** Every field of the app: Figtree, and a return key that says "done" on single-line fields. */
export function TextInput({
  style,
  returnKeyType,
  ...props
}: TextInputProps & { ref?: Ref<NativeTextInput> }) {
  return (
    <NativeTextInput
      maxFontSizeMultiplier={1.3}
      placeholderTextColor={korriPalette.faint}
      {...props}
      returnKeyType={returnKeyType ?? (props.multiline ? undefined : 'done')}
      style={[textStart, { fontFamily: theme.ff.body }, style]}
    />
  )
}

/** What a ref to a field holds. */
export type TextInputRef = NativeTextInput
