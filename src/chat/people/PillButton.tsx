/*
 * Draws a small pill-shaped button whose look follows three flags. `quiet` swaps the colors,
 * `busy` puts a spinner in place of the label, and `disabled` adds the shared disabled style. Both
 * `busy` and `disabled` block presses.
 */
import { ActivityIndicator, Pressable, StyleSheet } from 'react-native'
import { Text } from '../../ui/Text'
import { type Palette, S, useThemedStyles } from '../../ui/theme'

type Props = {
  label: string
  onPress: () => void
  /** For what is not the first choice. */
  quiet?: boolean
  busy?: boolean
  disabled?: boolean
}

/** A small button at the end of a row. */
export function PillButton({ label, onPress, quiet, busy, disabled }: Props) {
  const styles = useThemedStyles(makeStyles)
  // The `aria-label` keeps the button named while the spinner replaces its text.
  return (
    <Pressable
      role="button"
      aria-label={label}
      aria-busy={busy}
      disabled={busy || disabled}
      onPress={onPress}
      style={[styles.pill, quiet && styles.quiet, disabled && S.btnDisabled]}
    >
      {busy ? (
        <ActivityIndicator size="small" color={quiet ? styles.quietLabel.color : '#fff'} />
      ) : (
        <Text numberOfLines={1} style={[styles.label, quiet && styles.quietLabel]}>
          {label}
        </Text>
      )}
    </Pressable>
  )
}

/**
 * The radius is half the height, 17 of 34, so the ends are round. The minimum width keeps the pill
 * from shrinking around the spinner.
 */
const makeStyles = (color: Palette) =>
  StyleSheet.create({
    pill: {
      minWidth: 60,
      maxWidth: 150,
      height: 34,
      paddingHorizontal: 13,
      alignItems: 'center',
      justifyContent: 'center',
      borderRadius: 17,
      backgroundColor: color.primary,
    },
    quiet: { backgroundColor: color.surface2 },
    label: { fontSize: 13, fontWeight: '700', color: color.onPrimary },
    quietLabel: { color: color.muted },
  })
