/*
 * Shows a tick box with its label and an optional hint below. It keeps no state: a press reports
 * the opposite of `on`, and the tick changes only when the caller passes the new value.
 */
import { Pressable, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { Text } from './Text'
import { Tick } from './Tick'
import { color, inRow } from './theme'

type Props = {
  /** Translated, like the hint. */
  label: string
  hint?: string | null
  on: boolean
  onToggle: (on: boolean) => void
  disabled?: boolean
  /** Colour of the ticked box. */
  color?: string
  style?: StyleProp<ViewStyle>
  testID?: string
}

/** A checkbox with a label. */
export function CheckRow({ label, hint, on, onToggle, disabled, color, style, testID }: Props) {
  // The hint is outside the pressable, so tapping it toggles nothing and it isn't dimmed when
  // disabled.
  return (
    <View>
      <Pressable
        role="checkbox"
        aria-checked={on}
        disabled={disabled}
        onPress={() => onToggle(!on)}
        hitSlop={6}
        style={[styles.row, disabled && { opacity: 0.5 }, style]}
        testID={testID}
      >
        <Tick on={on} color={color} />
        <Text style={styles.label}>{label}</Text>
      </Pressable>
      {!!hint && (
        <Text style={styles.hint} testID={testID && `${testID}-hint`}>
          {hint}
        </Text>
      )}
    </View>
  )
}

/**
 * The row's 32 plus a `hitSlop` of 6 above and below gives 44 to touch.
 */
const styles = StyleSheet.create({
  row: { ...inRow, gap: 10, minHeight: 32 },
  label: { flex: 1, fontSize: 14, lineHeight: 20, color: color.text },
  hint: { marginStart: 32, fontSize: 13, lineHeight: 18, color: color.muted },
})
