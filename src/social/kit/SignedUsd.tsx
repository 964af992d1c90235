/*
 * Prints a dollar amount with its sign in the theme's colour for a loss, a gain or neither.
 */
import type { StyleProp, TextStyle } from 'react-native'
import { isLoss, signedUsd } from '../../format/figures'
import { Text } from '../../ui/Text'
import { useTheme } from '../../ui/theme'

type Props = { value: number; style?: StyleProp<TextStyle> }

/** A gain or loss in dollars. */
export function SignedUsd({ value, style }: Props) {
  const { color } = useTheme()
  const text = signedUsd(value)
  // The colour follows the finished text instead of the number, so it matches the sign that is
  // printed.
  const ink = isLoss(text) ? color.redInk : text.startsWith('+') ? color.greenInk : color.text
  return <Text style={[style, { color: ink }]}>{text}</Text>
}
