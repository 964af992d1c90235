import { Pressable, StyleSheet } from 'react-native'
import { Text } from '../../ui/Text'
import { theme } from '../../ui/theme'
import { cleanSym } from './tokenTexts'

/** The token that something is about; a tap can lead to it. */
export const SymbolTag = ({ symbol, onPress }: { symbol?: string; onPress?: () => void }) => (
  <Pressable role={onPress && 'link'} disabled={!onPress} hitSlop={8} onPress={onPress}>
    <Text numberOfLines={1} style={styles.symbol}>
      {cleanSym(symbol)}
    </Text>
  </Pressable>
)

const styles = StyleSheet.create({
  symbol: {
    maxWidth: 90,
    paddingHorizontal: 8,
    paddingVertical: 2,
    borderRadius: 8,
    overflow: 'hidden',
    backgroundColor: theme.color.surface2,
    fontSize: 12,
    fontWeight: '700',
  },
})
