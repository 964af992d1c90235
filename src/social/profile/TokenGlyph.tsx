import { View } from 'react-native'
import { Text } from '../../ui/Text'
import { useTheme } from '../../ui/theme'
import { cleanSym } from '../feed/tokenTexts'

type Props = { symbol?: string; size?: number }

/** A token's first letter on a disc. */
export function TokenGlyph({ symbol, size = 34 }: Props) {
  const { color } = useTheme()
  const [letter = ''] = cleanSym(symbol)
  return (
    <View
      style={{
        width: size,
        height: size,
        borderRadius: size / 2,
        alignItems: 'center',
        justifyContent: 'center',
        backgroundColor: color.surface2,
      }}
    >
      <Text style={{ fontSize: size * 0.42, fontWeight: '800', color: color.muted }}>
        {letter.toUpperCase()}
      </Text>
    </View>
  )
}
