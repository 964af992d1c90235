/*
 * Draws a card with one centred label that acts as a button. `isRed` changes the text colour and
 * nothing else, so a caller that wants a confirmation has to ask for it in `onPress`.
 */
import { Pressable, StyleSheet } from 'react-native'
import { useT } from '../../../i18n/i18n'
import { Text } from '../../../ui/Text'
import { color, ff, S } from '../../../ui/theme'

type Props = {
  /** A source text. */
  label: string
  isRed?: boolean
  onPress: () => void
}

/** A last step, in the middle of its own card. */
export function ActionRow({ label, isRed, onPress }: Props) {
  const t = useT()
  return (
    <Pressable role="button" onPress={onPress} style={styles.card}>
      <Text style={[styles.label, isRed && S.red]}>{t(label)}</Text>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  card: { ...S.card, alignItems: 'center' },
  label: { fontFamily: ff.bodyMed, fontSize: 15, color: color.text },
})
