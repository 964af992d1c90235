/*
 * Splits a text at its web addresses and draws those as underlined, tappable parts inside one text
 * element.
 */
import type { ColorValue, GestureResponderEvent } from 'react-native'
import { openSmartLink } from '../../links/smartLinks'
import { Text } from '../../ui/Text'

type Props = {
  text: string
  color: ColorValue
  linkColor: ColorValue
  numberOfLines?: number
  onLongPress?: (event: GestureResponderEvent) => void
}

/** A text with tappable links. */
export function RichText({ text, color, linkColor, numberOfLines, onLongPress }: Props) {
  // The capturing group makes split keep the matches, so odd indexes are links and even ones plain
  // text. A text that starts with a link gets an empty string at index 0, which keeps this order.
  const parts = text.split(/(https?:\/\/\S+)/)
  return (
    <Text numberOfLines={numberOfLines} style={{ color, fontSize: 16, lineHeight: 22 }}>
      {parts.map((part, i) =>
        i % 2 ? (
          <Text
            key={i}
            role="link"
            onPress={() => openSmartLink(part)}
            onLongPress={onLongPress}
            style={{ color: linkColor, textDecorationLine: 'underline' }}
          >
            {part}
          </Text>
        ) : (
          part
        ),
      )}
    </Text>
  )
}
