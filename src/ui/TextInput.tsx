import type { Ref } from 'react'
import {
  Keyboard,
  TextInput as NativeTextInput,
  Platform,
  type ScrollViewProps,
  StyleSheet,
  type TextInputProps,
} from 'react-native'
import { fontStyle } from '../platform/fontStyle'
import { isRTL, textStart } from '../platform/layoutDirection'
import { isolate, isolateLatin } from './bidiText'
import { ff } from './theme'
import { tc } from './tradePalette'

type Props = TextInputProps & {
  ref?: Ref<NativeTextInput>
  /** For addresses, codes and names: turns off autocorrection. */
  verbatim?: boolean
}

/** All text fields of the app. Uses Figtree, and a "Done" key for single-line fields. */
export function TextInput({ style, returnKeyType, placeholder, verbatim, ...props }: Props) {
  const face = StyleSheet.flatten(style)?.fontFamily ?? ff.body
  return (
    <NativeTextInput
      maxFontSizeMultiplier={1.3}
      placeholderTextColor={tc.sub}
      {...(verbatim && { autoCapitalize: 'none', autoCorrect: false, spellCheck: false })}
      {...props}
      placeholder={placeholder && isRTL() ? isolatePlaceholderParts(placeholder) : placeholder}
      // In browsers, `submitBehavior` still has this name.
      blurOnSubmit={props.submitBehavior && props.submitBehavior === 'blurAndSubmit'}
      returnKeyType={returnKeyType ?? (props.multiline ? undefined : 'done')}
      style={[textStart, fieldDirection, style, fontStyle(face)]}
    />
  )
}

/** Keeps parts such as "0x..." left-to-right in a right-to-left placeholder. */
const isolatePlaceholderParts = (text: string) => isolate(isolateLatin(text))

/** Browsers would display the placeholder left-to-right. */
const fieldDirection = textStart && ({ writingDirection: 'rtl' } as const)

/** Props for a scroll view below a field: taps work while the keyboard is open, and scrolling closes it. */
export const besideKeyboard: Pick<
  ScrollViewProps,
  'keyboardShouldPersistTaps' | 'keyboardDismissMode'
> = {
  keyboardShouldPersistTaps: 'handled',
  // In browsers, "on-drag" also closes the keyboard when a new message scrolls the list.
  ...(Platform.OS === 'web'
    ? { onTouchMoveCapture: () => Keyboard.dismiss() }
    : { keyboardDismissMode: 'on-drag' }),
}

/** The type of a ref to a field. */
export type TextInputRef = NativeTextInput
