import type { StyleProp, TextStyle } from 'react-native'
import { signedUsd } from '../../format/figures'
import { Text } from '../../ui/Text'
import { useTheme } from '../../ui/theme'

type Props = { value: number; style?: StyleProp<TextStyle> }

/** A gain or loss in dollars. */
export function SignedUsd({ value, style }: Props) {
  const { color } = useTheme()
  return (
    <Text style={[style, { color: value < 0 ? color.red : color.green }]}>{signedUsd(value)}</Text>
  )
}
