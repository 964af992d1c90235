import type { TextProps } from 'react-native'
import { Text } from './Text'

/** A label for small places, such as below an icon. It has up to two lines, and shrinks instead of breaking a word. */
export const TileLabel = ({ text, style }: { text: string; style: TextProps['style'] }) => (
  <Text
    numberOfLines={text.includes(' ') ? 2 : 1}
    adjustsFontSizeToFit
    minimumFontScale={0.75}
    style={style}
  >
    {text}
  </Text>
)
