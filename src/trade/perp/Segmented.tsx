/*
 * Draws a row of equally wide options of which one is marked as chosen. It holds no choice of its
 * own: a press only calls `onChange`, and the mark moves once the parent passes the new `value`.
 * Generic over the keys, so `onChange` hands back the same union that the options use.
 */
import { Pressable, StyleSheet, View } from 'react-native'
import { Text } from '../../ui/Text'
import { TR, useTradeColors } from '../../ui/tradePalette'

type Props<Key extends string> = {
  options: readonly { key: Key; label: string; disabled?: boolean }[]
  value: Key
  onChange: (key: Key) => void
  height?: number
  /** Of the chosen option, where it means more than a place. */
  color?: string
}

/** A choice among few, side by side. */
export function Segmented<Key extends string>({
  options,
  value,
  onChange,
  height = 46,
  color,
}: Props<Key>) {
  const tc = useTradeColors()
  return (
    <View role="radiogroup" style={[styles.track, { height, backgroundColor: tc.segTrack }]}>
      {options.map(({ key, label, disabled }) => {
        const on = key === value
        // Being chosen outranks being disabled, so a disabled option that is the current value
        // still looks active. With a custom `color` behind it, the text switches to `onBlue`.
        const text = on ? (color ? tc.onBlue : tc.segActiveText) : disabled ? tc.faint : tc.segText
        return (
          <Pressable
            key={key}
            role="radio"
            aria-checked={on}
            disabled={disabled}
            onPress={() => onChange(key)}
            style={[styles.option, on && { backgroundColor: color ?? tc.segActive }]}
          >
            <Text numberOfLines={1} style={[styles.label, { color: text }]}>
              {label}
            </Text>
          </Pressable>
        )
      })}
    </View>
  )
}

const styles = StyleSheet.create({
  track: { flexDirection: 'row', padding: 4, borderRadius: TR.radius.sm + 2 },
  option: { flex: 1, alignItems: 'center', justifyContent: 'center', borderRadius: TR.radius.sm },
  label: { fontSize: 14, fontWeight: '700' },
})
