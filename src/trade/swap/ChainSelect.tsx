/*
 * Draws a sideways scrolling row of chips, one for each chain, of which one can be selected. It
 * keeps no state: a press is reported through `onPick`, and the highlight moves only when the
 * parent passes a new `value`.
 */
import { Pressable, ScrollView, StyleSheet } from 'react-native'
import { getChain } from '../../chains/catalogue'
import { ChainLogo } from '../../chains/logos/ChainLogo'
import { Text } from '../../ui/Text'
import { inRow } from '../../ui/theme'
import { TR, tc } from '../../ui/tradePalette'

type Props = { chains: readonly string[]; value: string; onPick: (chain: string) => void }

export function ChainSelect({ chains, value, onPick }: Props) {
  // With "handled", a tap on a chip selects it even while the keyboard is open, instead of only
  // closing the keyboard. Without growing or shrinking, the row keeps the height of its chips.
  return (
    <ScrollView
      horizontal
      showsHorizontalScrollIndicator={false}
      keyboardShouldPersistTaps="handled"
      style={{ flexGrow: 0, flexShrink: 0 }}
      contentContainerStyle={{ gap: 8 }}
    >
      {chains.map((chain) => {
        // A `value` that isn't among `chains` leaves every chip unselected.
        const on = chain === value
        return (
          <Pressable
            key={chain}
            accessibilityRole="radio"
            aria-checked={on}
            onPress={() => onPick(chain)}
            style={[styles.chip, { backgroundColor: on ? tc.btnBlue : tc.inputBg }]}
          >
            <ChainLogo chainKey={chain} size={18} />
            <Text style={[styles.name, { color: on ? tc.onBlue : tc.text }]}>
              {getChain(chain)?.name ?? chain}
            </Text>
          </Pressable>
        )
      })}
    </ScrollView>
  )
}

const styles = StyleSheet.create({
  chip: { ...inRow, gap: 6, paddingHorizontal: 12, height: 36, borderRadius: TR.radius.pill },
  name: { fontSize: 13, fontWeight: '600' },
})
