/*
 * Draws a button row with an icon and a label. Danger colours both red; otherwise the icon is
 * muted and the label has the normal text colour.
 */
import { Pressable, StyleSheet } from 'react-native'
import { Icon, type IconName } from '../../ui/Icon'
import { Text } from '../../ui/Text'
import { S, theme } from '../../ui/theme'

type Props = {
  icon: IconName
  label: string
  onPress: () => void
  disabled?: boolean
  /** For what hurts. */
  danger?: boolean
}

/** One choice in a `DialogCard`. */
export function DialogRow({ icon, label, onPress, disabled, danger }: Props) {
  // Colours are read from the theme at each render. The style sheet below is built once when the
  // module loads, so a colour placed there would stay fixed.
  const ink = danger ? theme.color.redInk : theme.color.text
  return (
    <Pressable
      role="button"
      disabled={disabled}
      onPress={onPress}
      style={[styles.row, { borderBottomColor: theme.color.border }, disabled && S.btnDisabled]}
    >
      <Icon name={icon} size={18} color={danger ? theme.color.redInk : theme.color.muted} />
      <Text style={[styles.label, { color: ink }]}>{label}</Text>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingVertical: 14,
    borderBottomWidth: 1,
  },
  label: { flex: 1, fontSize: 15, fontWeight: '600' },
})
