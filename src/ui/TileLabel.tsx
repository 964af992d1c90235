import type { TextProps } from 'react-native'
import { Text } from './Text'

/** For little room, such as below an icon: two lines at most. A word that is too long gets smaller and is not broken. */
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
