import type { ComponentProps } from 'react'
import { TextInput } from '../../ui/TextInput'
import { color, ff, S } from '../../ui/theme'

/** Takes a recovery code, a phrase or a key: the keyboard neither corrects nor learns it. */
export const SecretField = ({ style, ...props }: ComponentProps<typeof TextInput>) => (
  <TextInput
    style={[S.input, { fontFamily: ff.mono }, style]}
    autoCapitalize="characters"
    autoCorrect={false}
    spellCheck={false}
    autoComplete="off"
    placeholderTextColor={color.muted}
    {...props}
  />
)
