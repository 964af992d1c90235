/*
 * Draws a text button that swaps its word for a spinner while `busy`. Either flag blocks taps, but
 * only `disabled` fades the button, so work in progress isn't dimmed by `busy` alone.
 */
import { ActivityIndicator, Pressable } from 'react-native'
import { Text } from '../../ui/Text'
import { useTheme } from '../../ui/theme'

type Props = { label: string; busy: boolean; disabled: boolean; onPress: () => void }

/** The word at the end of a `SubHeader` that finishes what the screen is for. */
export function HeaderAction({ label, busy, disabled, onPress }: Props) {
  const { color } = useTheme()
  // The `aria-label` keeps the button named for screen readers while the spinner has replaced the
  // word.
  return (
    <Pressable
      role="button"
      aria-label={label}
      aria-busy={busy}
      hitSlop={8}
      disabled={busy || disabled}
      onPress={onPress}
      style={disabled && { opacity: 0.4 }}
    >
      {busy ? (
        <ActivityIndicator size="small" color={color.primary} />
      ) : (
        <Text numberOfLines={1} style={{ fontSize: 15, fontWeight: '700', color: color.primary }}>
          {label}
        </Text>
      )}
    </Pressable>
  )
}
