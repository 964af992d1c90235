/*
 * Draws a compact pill button with a text label, which turns red for destructive actions.
 */
import { Pressable, StyleSheet } from 'react-native'
import { Text } from '../../ui/Text'
import { color, ff } from '../../ui/theme'

type Props = {
  /** Translated. */
  label: string
  /**
   * Affects the label's colour only; asking for confirmation is up to the caller.
   */
  danger?: boolean
  onPress: () => void
}

/** A small button beside others. */
export const SmallButton = ({ label, danger = false, onPress }: Props) => (
  <Pressable role="button" onPress={onPress} style={styles.button}>
    <Text style={[styles.label, danger && { color: color.redInk }]}>{label}</Text>
  </Pressable>
)

/**
 * The radius far exceeds half of the minimum height, which gives fully round ends.
 */
const styles = StyleSheet.create({
  button: {
    minHeight: 36,
    justifyContent: 'center',
    paddingHorizontal: 14,
    borderRadius: 999,
    backgroundColor: color.surface2,
  },
  label: { fontFamily: ff.bodyMed, fontSize: 13, color: color.text },
})
