/*
 * Draws a quiet button that shows a spinner in place of its label while loading. Screen readers
 * still get the label then, through aria-label.
 */
import { ActivityIndicator, Pressable } from 'react-native'
import { Text } from '../../ui/Text'
import { S, theme } from '../../ui/theme'

type Props = { label: string; loading?: boolean; disabled?: boolean; onPress: () => void }

/** A step on the way, beside the one button that moves money. */
export function GhostButton({ label, loading = false, disabled = false, onPress }: Props) {
  // True when the button must not react. Loading counts as well, so a second tap can't start the
  // same step twice.
  const idle = disabled || loading
  return (
    <Pressable
      role="button"
      aria-label={label}
      aria-busy={loading}
      disabled={idle}
      style={[S.btn, S.btnGhost, idle && S.btnDisabled]}
      onPress={onPress}
    >
      {loading ? (
        <ActivityIndicator color={theme.color.text} />
      ) : (
        <Text style={[S.btnGhostText, { textAlign: 'center' }]}>{label}</Text>
      )}
    </Pressable>
  )
}
