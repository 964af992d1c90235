import type { ReactNode } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { Icon, type IconName } from '../../ui/Icon'
import { Touch } from '../../ui/Touch'
import { color } from '../../ui/theme'

type Props = { onPress?: () => void; children: ReactNode }

/** Not a disabled button where it leads nowhere: that would tell off the buttons within. */
export function CardFrame({ onPress, children }: Props) {
  if (!onPress) return <View style={styles.card}>{children}</View>
  return (
    <Pressable onPress={onPress} style={styles.card}>
      {children}
    </Pressable>
  )
}

type IconProps = { icon: IconName; label: string; onPress: () => void }

/** A quiet button at the end of a card's head. */
export const CardIcon = ({ icon, label, onPress }: IconProps) => (
  <Touch aria-label={label} onPress={onPress} style={styles.icon}>
    <Icon name={icon} size={18} color={color.muted} />
  </Touch>
)

const styles = StyleSheet.create({
  // Room for a finger, most of it beside the head.
  icon: { padding: 8, marginTop: -8, marginEnd: -8, marginBottom: -6 },
  card: {
    paddingHorizontal: 16,
    paddingVertical: 14,
    gap: 10,
    backgroundColor: color.surface,
    borderBottomWidth: 1,
    borderBottomColor: color.border,
  },
})
