/*
 * Draws a row of pills that behave as tabs and wrap when the room runs out. The caller owns the
 * selection: a tap only reports its key through `onChange`, and the highlight moves once the new
 * key comes back as `value`.
 */
import { Pressable, StyleSheet, View } from 'react-native'
import { Text } from '../../ui/Text'
import { type Palette, useThemedStyles } from '../../ui/theme'

/**
 * `Key` ties the value, the options and the handler to one type, so a caller's handler receives
 * its own union and not just any string.
 */
type Props<Key extends string> = {
  /**
   * If no option has this key, no pill is highlighted.
   */
  value: Key
  /** The labels are translated already. */
  options: readonly { key: Key; label: string }[]
  /**
   * Also called when the selected pill is tapped again.
   */
  onChange: (key: Key) => void
}

/** A row of pills, one of them selected. */
export function Segments<Key extends string>({ value, options, onChange }: Props<Key>) {
  const styles = useThemedStyles(makeStyles)
  return (
    <View role="tablist" style={styles.row}>
      {options.map(({ key, label }) => (
        <Pressable
          key={key}
          role="tab"
          aria-selected={key === value}
          onPress={() => onChange(key)}
          style={[styles.pill, key === value && styles.selected]}
        >
          <Text style={[styles.label, key === value && styles.selectedLabel]}>{label}</Text>
        </Pressable>
      ))}
    </View>
  )
}

const makeStyles = (color: Palette) =>
  StyleSheet.create({
    row: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
    pill: {
      justifyContent: 'center',
      paddingHorizontal: 14,
      paddingVertical: 7,
      borderRadius: 999,
      backgroundColor: color.surface2,
    },
    selected: { backgroundColor: color.primary },
    label: { fontSize: 13, fontWeight: '600', color: color.muted },
    selectedLabel: { color: color.onPrimary },
  })
