import { Pressable, StyleSheet, View } from 'react-native'
import { Text } from './Text'
import { theme } from './theme'

type Props<Key extends string> = {
  /** Translated: what is chosen. */
  label?: string
  options: readonly { key: Key; label: string }[]
  chosen: Key
  onChoose: (key: Key) => void
}

/** All options in sight, one of them chosen. */
export function ChoiceChips<Key extends string>({
  label: choice,
  options,
  chosen,
  onChoose,
}: Props<Key>) {
  return (
    <View role="radiogroup" aria-label={choice} style={styles.chips}>
      {options.map(({ key, label }) => {
        const on = key === chosen
        return (
          <Pressable
            key={key}
            onPress={() => onChoose(key)}
            accessibilityRole="radio"
            aria-checked={on}
            style={[styles.chip, on && { backgroundColor: theme.color.primary }]}
          >
            <Text style={[styles.label, on && { color: '#fff', fontFamily: theme.ff.bodySemi }]}>
              {label}
            </Text>
          </Pressable>
        )
      })}
    </View>
  )
}

const styles = StyleSheet.create({
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  chip: {
    minHeight: 32,
    justifyContent: 'center',
    paddingHorizontal: 13,
    borderRadius: theme.radius.pill,
    backgroundColor: theme.color.surface2,
  },
  label: { fontFamily: theme.ff.bodyMed, fontSize: 13, color: theme.color.text },
})
