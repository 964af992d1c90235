import type { Ref } from 'react'
import { TextInput as NativeTextInput, StyleSheet, type TextInputProps } from 'react-native'
import { fontStyle } from '../platform/fontStyle'
import { isRTL, textStart } from '../platform/layoutDirection'
import { isolate, isolateLatin } from './bidiText'
import { ff } from './theme'
import { tc } from './tradePalette'

type Props = TextInputProps & {
  ref?: Ref<NativeTextInput>
  /** For an address, a code or a name, which no keyboard may correct. */
  verbatim?: boolean
}

/** Every field of the app: Figtree, and a return key that says "done" on single-line fields. */
export function TextInput({ style, returnKeyType, placeholder, verbatim, ...props }: Props) {
  const face = StyleSheet.flatten(style)?.fontFamily ?? ff.body
  return (
    <NativeTextInput
      maxFontSizeMultiplier={1.3}
      placeholderTextColor={tc.sub}
      {...(verbatim && { autoCapitalize: 'none', autoCorrect: false, spellCheck: false })}
      {...props}
      placeholder={placeholder && isRTL() ? inItsOrder(placeholder) : placeholder}
      // In browsers, `submitBehavior` still has this name.
      blurOnSubmit={props.submitBehavior && props.submitBehavior === 'blurAndSubmit'}
      returnKeyType={returnKeyType ?? (props.multiline ? undefined : 'done')}
      style={[textStart, fieldDirection, style, fontStyle(face)]}
    />
  )
}

/** The field reads from right to left, and "0x..." in it all the same from the left. */
const inItsOrder = (text: string) => isolate(isolateLatin(text))

/** In browsers an empty field would show its placeholder from left to right. */
const fieldDirection = textStart && ({ writingDirection: 'rtl' } as const)

/** For what scrolls below a field: a tap counts while the keyboard is open, and scrolling puts that away. */
export const besideKeyboard = {
  keyboardShouldPersistTaps: 'handled',
  keyboardDismissMode: 'on-drag',
} as const

/** What a ref to a field holds. */
export type TextInputRef = NativeTextInput
