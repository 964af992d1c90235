import type { ComponentProps } from 'react'
import { TextInput } from '../../ui/TextInput'
import { ff, S } from '../../ui/theme'

/** Takes a recovery code, a phrase or a key: the keyboard neither corrects nor learns it. */
export const SecretField = ({ style, ...props }: ComponentProps<typeof TextInput>) => (
  <TextInput
    verbatim
    autoCapitalize="characters"
    autoComplete="off"
    style={[S.input, { fontFamily: ff.mono }, style]}
    {...props}
  />
)
