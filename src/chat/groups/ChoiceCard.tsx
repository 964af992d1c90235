/*
 * Draws a title, an optional message and one row for each choice, in the given order. A press runs
 * just the choice's own `onPress`, so a choice that should also close the dialog has to do that
 * itself.
 */
import { StyleSheet } from 'react-native'
import { DialogCard } from '../../ui/DialogCard'
import { Heading, Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { color, S } from '../../ui/theme'

/**
 * The label serves as the React key too, so labels within one card must differ. `isRed` changes
 * nothing but the colour.
 */
type Choice = { label: string; onPress: () => void; isRed?: boolean }

/**
 * An empty message counts as none, and is turned into a boolean so that no bare string is rendered
 * outside a text element.
 */
type Props = { title: string; message?: string; choices: readonly Choice[]; onClose: () => void }

/** A dialog with several choices, because alerts on Android have at most three buttons. */
export function ChoiceCard({ title, message, choices, onClose }: Props) {
  return (
    <DialogCard withCancel onClose={onClose}>
      <Heading numberOfLines={2} style={styles.title}>
        {title}
      </Heading>
      {!!message && <Text style={styles.message}>{message}</Text>}
      {choices.map(({ label, onPress, isRed }) => (
        <Touch key={label} onPress={onPress} style={styles.choice}>
          <Text style={[styles.label, isRed && S.red]}>{label}</Text>
        </Touch>
      ))}
    </DialogCard>
  )
}

const styles = StyleSheet.create({
  title: {
    marginTop: 12,
    marginBottom: 6,
    fontSize: 18,
    fontWeight: '700',
    textAlign: 'center',
    color: color.text,
  },
  message: { marginBottom: 8, fontSize: 13, textAlign: 'center', color: color.muted },
  choice: {
    alignItems: 'center',
    paddingVertical: 14,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: color.border,
  },
  label: { fontSize: 16, fontWeight: '600', textAlign: 'center', color: color.blueInk },
})
