import { Pressable, StyleSheet } from 'react-native'
import { Text } from '../../ui/Text'
import { theme } from '../../ui/theme'

type Props = {
  /** Translated. */
  label: string
  danger?: boolean
  onPress: () => void
}

/** A small button beside others. */
export const SmallButton = ({ label, danger = false, onPress }: Props) => (
  <Pressable role="button" onPress={onPress} style={styles.button}>
    <Text style={[styles.label, danger && { color: theme.color.redInk }]}>{label}</Text>
  </Pressable>
)

const styles = StyleSheet.create({
  button: {
    minHeight: 36,
    justifyContent: 'center',
    paddingHorizontal: 14,
    borderRadius: 999,
    backgroundColor: theme.color.surface2,
  },
  label: { fontFamily: theme.ff.bodyMed, fontSize: 13, color: theme.color.text },
})
