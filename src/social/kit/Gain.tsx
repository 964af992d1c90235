import type { StyleProp, TextStyle } from 'react-native'
import { Text } from '../../ui/Text'
import { color } from '../../ui/theme'

type Props = { text: string; style?: StyleProp<TextStyle> }

/** A figure in the colour of its sign; without one, or as the "--" of what is not known, it has none. */
export function Gain({ text, style }: Props) {
  const ink = /^-[^-]/.test(text)
    ? color.redInk
    : text.startsWith('+')
      ? color.greenInk
      : color.text
  return <Text style={[style, { color: ink }]}>{text}</Text>
}
