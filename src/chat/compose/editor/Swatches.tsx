/*
 * Offers the editor's colours as a row of radio buttons; the owner holds the choice and gets each
 * tap through onChoose.
 */
import { Pressable, StyleSheet, View } from 'react-native'
import { COLORS } from './useEditing'

type Props = { color: string; onChoose: (color: string) => void }

export function Swatches({ color, onChoose }: Props) {
  // Colours are compared as strings, so '#ffffff' would not mark the swatch '#FFFFFF'.
  return (
    <View role="radiogroup" style={styles.row}>
      {COLORS.map((each) => (
        <Pressable
          key={each}
          role="radio"
          aria-label={each}
          aria-checked={each === color}
          hitSlop={5}
          onPress={() => onChoose(each)}
          style={[styles.swatch, { backgroundColor: each }, each === color && styles.chosen]}
        />
      ))}
    </View>
  )
}

/**
 * The chosen swatch grows by a transform, which does not shift its neighbours.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: 14 },
  swatch: {
    width: 26,
    height: 26,
    borderRadius: 13,
    borderWidth: 1,
    borderColor: 'rgba(255,255,255,0.35)',
  },
  chosen: { borderWidth: 3, borderColor: '#fff', transform: [{ scale: 1.18 }] },
})
