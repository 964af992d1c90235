/*
 * Small text buttons for cards: a filled pill, a plain link and a pill aligned to the end of its
 * row. Colours are added at render time from useTheme, because the stylesheet is built once when
 * the module loads.
 */
import { Pressable, StyleSheet, View } from 'react-native'
import { Text } from '../../ui/Text'
import { useTheme } from '../../ui/theme'

type Props = { label: string; onPress: () => void }

export function Pill({ label, onPress }: Props) {
  const { color } = useTheme()
  return (
    <Pressable
      role="button"
      hitSlop={6}
      onPress={onPress}
      style={[styles.pill, { backgroundColor: color.primary }]}
    >
      <Text style={[styles.pillText, { color: color.onPrimary }]}>{label}</Text>
    </Pressable>
  )
}

/**
 * Has the role of a button, not of a link, since it runs a callback.
 */
export function LinkText({ label, onPress }: Props) {
  const { color } = useTheme()
  return (
    <Pressable role="button" hitSlop={6} onPress={onPress}>
      <Text style={[styles.link, { color: color.primary }]}>{label}</Text>
    </Pressable>
  )
}

/** A pill at the end of a row of its own. */
export const CopyBtn = (props: Props) => (
  <View style={styles.copyRow}>
    <Pill {...props} />
  </View>
)

/**
 * The row direction keeps the pill as wide as its label; in a column it would stretch across by
 * default.
 */
const styles = StyleSheet.create({
  pill: { paddingHorizontal: 14, paddingVertical: 6, borderRadius: 999 },
  pillText: { fontSize: 13, fontWeight: '700' },
  link: { fontSize: 13, fontWeight: '700' },
  copyRow: { flexDirection: 'row', justifyContent: 'flex-end' },
})
