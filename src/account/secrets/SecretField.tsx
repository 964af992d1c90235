import type { ComponentProps } from 'react'
import { TextInput } from '../../ui/TextInput'
import { S, theme } from '../../ui/theme'

/** Takes a recovery code, a phrase or a key: the keyboard neither corrects nor learns it. */
export const SecretField = ({ style, ...props }: ComponentProps<typeof TextInput>) => (
  <TextInput
    style={[S.input, { fontFamily: theme.ff.mono }, style]}
    autoCapitalize="characters"
    autoCorrect={false}
    spellCheck={false}
    autoComplete="off"
    placeholderTextColor={theme.color.muted}
    {...props}
  />
)
