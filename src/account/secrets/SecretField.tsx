import type { ComponentProps } from 'react'
import { TextInput } from '../../ui/TextInput'
import { ff, S } from '../../ui/theme'

/** A text field for recovery codes, phrases and keys, without autocorrection or suggestions. */
export const SecretField = ({ style, ...props }: ComponentProps<typeof TextInput>) => (
  <TextInput
    verbatim
    autoCapitalize="characters"
    autoComplete="off"
    style={[S.input, { fontFamily: ff.mono }, style]}
    {...props}
  />
)
