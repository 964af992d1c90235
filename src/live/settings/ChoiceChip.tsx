/*
 * A pressable pill that shows whether it is chosen and reports presses. It keeps no state, so the
 * owner has to pass the new `isChosen` back.
 */
import { Pressable, StyleSheet } from 'react-native'
import { Text } from '../../ui/Text'
import { theme } from '../../ui/theme'

type Props = {
  /** Translated. */
  label: string
  isChosen?: boolean
  danger?: boolean
  onPress: () => void
}

export function ChoiceChip({ label, isChosen = false, danger = false, onPress }: Props) {
  // Danger wins over chosen for the text colour; a chip with both still gets the chosen border and
  // background.
  const color = danger ? theme.color.red : isChosen ? theme.color.primary : theme.color.text
  return (
    <Pressable
      role="button"
      aria-pressed={isChosen}
      onPress={onPress}
      style={[styles.chip, isChosen && styles.chosen]}
    >
      <Text style={[styles.label, { color }]}>{label}</Text>
    </Pressable>
  )
}

/**
 * The unchosen chip has a transparent border of the same width, so choosing it doesn't change its
 * size.
 */
const styles = StyleSheet.create({
  chip: {
    minHeight: 36,
    justifyContent: 'center',
    paddingHorizontal: 14,
    borderRadius: 999,
    borderWidth: 1,
    borderColor: 'transparent',
    backgroundColor: theme.color.surface2,
  },
  chosen: { borderColor: theme.color.primary, backgroundColor: theme.color.primaryTint },
  label: { fontFamily: theme.ff.bodyMed, fontSize: 13 },
})
