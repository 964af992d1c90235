import { Pressable, StyleSheet, View } from 'react-native'
import { CountBadge } from './CountBadge'
import { Icon, type IconName } from './Icon'
import { Text } from './Text'
import { theme } from './theme'
import { useSingleTap } from './useSingleTap'

type Props = {
  icon: IconName
  title: string
  subtitle?: string
  /** How many news wait there. */
  count?: number
  onPress: () => void
  testID?: string
}

/** A way onward: what it does, and in muted type what that means. */
export function MenuRow({ icon, title, subtitle, count = 0, onPress, testID }: Props) {
  const press = useSingleTap(onPress)
  return (
    <Pressable
      onPress={press}
      accessibilityRole="button"
      testID={testID}
      style={({ pressed }) => [styles.row, pressed && { opacity: 0.6 }]}
    >
      <View style={styles.icon}>
        <Icon name={icon} size={20} color={theme.color.primary} />
      </View>
      <View style={{ flex: 1 }}>
        <Text style={styles.title}>{title}</Text>
        {!!subtitle && <Text style={styles.subtitle}>{subtitle}</Text>}
      </View>
      <CountBadge count={count} />
      <Icon name="chevron-right" size={18} color={theme.color.muted} />
    </Pressable>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, paddingVertical: 12 },
  icon: {
    width: 40,
    height: 40,
    borderRadius: 20,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: theme.color.primaryTint,
  },
  title: { fontFamily: theme.ff.bodySemi, fontSize: 15, color: theme.color.text },
  subtitle: { fontSize: 13, lineHeight: 18, color: theme.color.muted, marginTop: 2 },
})
