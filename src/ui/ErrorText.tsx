import type { StyleProp, TextStyle } from 'react-native'
import { Text } from './Text'
import { S } from './theme'

type Props = { text?: string | false | null; style?: StyleProp<TextStyle> }

/** Displays an inline error. Renders nothing without one. */
export const ErrorText = ({ text, style }: Props) =>
  !!text && (
    <Text role="alert" style={[style, S.red]}>
      {text}
    </Text>
  )
