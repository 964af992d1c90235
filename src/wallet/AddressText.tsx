import { type StyleProp, type TextStyle, View } from 'react-native'
import { Text } from '../ui/Text'

const END = 8

/** An address on one line. What does not fit is left out before its end, which people compare. */
export function AddressText({ address, style }: { address: string; style?: StyleProp<TextStyle> }) {
  return (
    <View style={{ flexDirection: 'row' }} accessible accessibilityLabel={address}>
      <Text numberOfLines={1} style={[style, { flexShrink: 1 }]}>
        {address.slice(0, -END)}
      </Text>
      <Text style={style}>{address.slice(-END)}</Text>
    </View>
  )
}
