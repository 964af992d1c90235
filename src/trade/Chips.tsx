import { Pressable, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { OneLine } from '../ui/Text'
import { centred } from '../ui/theme'
import { TR, tc } from '../ui/tradePalette'

type Chip = {
  /** Translated. */
  label: string
  /** Whether the chip is selected. Missing if a tap only fills in a value. */
  on?: boolean
  onPress: () => void
}

type Props = {
  chips: readonly Chip[]
  disabled?: boolean
  /** Wraps the chips instead of fitting them into one line. */
  wraps?: boolean
  style?: StyleProp<ViewStyle>
}

/** A row of chips with usual values. */
export function Chips({ chips, disabled, wraps, style }: Props) {
  return (
    <View style={[styles.row, wraps && { flexWrap: 'wrap' }, style]}>
      {chips.map(({ label, on, onPress }) => (
        <Pressable
          key={label}
          role={on === undefined ? 'button' : 'radio'}
          aria-checked={on}
          disabled={disabled}
          hitSlop={{ top: 5, bottom: 5 }}
          onPress={onPress}
          style={({ pressed }) => [
            styles.chip,
            wraps ? { paddingHorizontal: 12 } : { flex: 1 },
            { backgroundColor: on ? tc.btnBlue : tc.chipBg },
            pressed && { opacity: 0.7 },
          ]}
        >
          <OneLine
            fit={0.7}
            style={{ fontSize: 13, fontWeight: '700', color: on ? tc.onBlue : tc.chipText }}
          >
            {label}
          </OneLine>
        </Pressable>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: 8, marginTop: 10, marginBottom: 4 },
  chip: { ...centred, height: 34, paddingHorizontal: 2, borderRadius: TR.radius.chip },
})
