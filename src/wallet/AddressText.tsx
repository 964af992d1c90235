import { type StyleProp, type TextStyle, View, type ViewStyle } from 'react-native'
import { isRTL } from '../platform/layoutDirection'
import { OneLine, Text } from '../ui/Text'

const END = 8

/** An address reads from left to right in every language. */
const row = (): ViewStyle =>
  isRTL() ? { flexDirection: 'row-reverse', justifyContent: 'flex-end' } : { flexDirection: 'row' }

/** Shows an address on one line. Truncates the middle, because people compare the end. */
export function AddressText({ address, style }: { address: string; style?: StyleProp<TextStyle> }) {
  return (
    <View style={row()} accessible aria-label={address}>
      <OneLine style={[style, { flexShrink: 1 }]}>{address.slice(0, -END)}</OneLine>
      <Text style={style}>{address.slice(-END)}</Text>
    </View>
  )
}
