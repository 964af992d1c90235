/*
 * Shows a cleaned token symbol as a small tag that acts as a link only if it gets a press handler.
 * Without one it has no role and is disabled.
 */
import { Pressable, StyleSheet } from 'react-native'
import { OneLine } from '../../ui/Text'
import { color } from '../../ui/theme'
import { cleanSym } from './tokenTexts'

/** The token of a post. Can link to its page. */
export const SymbolTag = ({ symbol, onPress }: { symbol?: string; onPress?: () => void }) => (
  <Pressable role={onPress && 'link'} disabled={!onPress} hitSlop={8} onPress={onPress}>
    <OneLine style={styles.symbol}>{cleanSym(symbol)}</OneLine>
  </Pressable>
)

/**
 * The maximum width includes the padding, so the symbol itself gets at most 90 - 16 = 74.
 */
const styles = StyleSheet.create({
  symbol: {
    maxWidth: 90,
    paddingHorizontal: 8,
    paddingVertical: 2,
    borderRadius: 8,
    overflow: 'hidden',
    backgroundColor: color.surface2,
    fontSize: 12,
    fontWeight: '700',
  },
})
