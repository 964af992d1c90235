import type { StyleProp, TextStyle } from 'react-native'
import { Text } from '../../ui/Text'
import { color, gainColor } from '../../ui/theme'

type Props = { text: string; style?: StyleProp<TextStyle> }

/** Shows a number in green or red, depending on its sign. */
export const Gain = ({ text, style }: Props) => (
  <Text style={[style, { color: gainColor(text) ?? color.text }]}>{text}</Text>
)
