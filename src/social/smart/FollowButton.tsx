import { Pressable, StyleSheet } from 'react-native'
import { Icon } from '../../ui/Icon'
import { Text } from '../../ui/Text'
import { useTheme } from '../../ui/theme'

type Props = {
  on: boolean
  /** Translated; says what is so, or what a tap does. */
  label: string
  busy: boolean
  onPress: () => void
  withIcon?: boolean
  /** The one action of its screen. In lists the names speak, not the buttons. */
  large?: boolean
}

/** Follows a trader or subscribes to a channel, and ends it again. */
export function FollowButton({ on, label, busy, onPress, withIcon, large }: Props) {
  const { color } = useTheme()
  const [ground, ink] = on
    ? [color.surface2, color.muted]
    : large
      ? [color.primary, color.onPrimary]
      : [color.primaryTint, color.primaryH]
  return (
    <Pressable
      role="button"
      aria-pressed={on}
      disabled={busy}
      hitSlop={6}
      onPress={onPress}
      style={[styles.button, large && styles.large, { backgroundColor: ground }]}
    >
      {withIcon && <Icon name={on ? 'check' : 'user-plus'} size={large ? 16 : 13} color={ink} />}
      <Text numberOfLines={1} style={{ color: ink, fontSize: large ? 14 : 13, fontWeight: '700' }}>
        {label}
      </Text>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  button: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 4,
    height: 34,
    paddingHorizontal: 13,
    borderRadius: 999,
  },
  large: { gap: 6, height: 40, paddingHorizontal: 22 },
})
