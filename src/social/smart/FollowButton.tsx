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
  large?: boolean
}

/** Follows a trader or subscribes to a channel, and ends it again. */
export function FollowButton({ on, label, busy, onPress, withIcon, large }: Props) {
  const { color } = useTheme()
  const ink = on ? color.muted : color.onPrimary
  return (
    <Pressable
      role="button"
      aria-pressed={on}
      disabled={busy}
      hitSlop={6}
      onPress={onPress}
      style={[
        styles.button,
        large && styles.large,
        { backgroundColor: on ? color.surface2 : color.primary },
      ]}
    >
      {withIcon && <Icon name={on ? 'check' : 'user-plus'} size={large ? 16 : 13} color={ink} />}
      <Text numberOfLines={1} style={{ color: ink, fontSize: large ? 14 : 12, fontWeight: '700' }}>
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
    paddingHorizontal: 12,
    paddingVertical: 7,
    borderRadius: 999,
  },
  large: { gap: 6, paddingHorizontal: 22, paddingVertical: 10 },
})
