/*
 * Renders a pressable row: an icon in a tinted circle, a title with a muted subtitle below it, and
 * a chevron at the right end. The row keeps no data of its own, so the caller supplies the texts
 * and the handler, which passes through useSingleTap before it reaches the Pressable.
 */
import { Pressable, StyleSheet, View } from 'react-native'
import { Icon, type IconName } from '../ui/Icon'
import { Text } from '../ui/Text'
import { theme } from '../ui/theme'
import { useSingleTap } from '../ui/useSingleTap'

type Props = {
  icon: IconName
  title: string
  /**
   * Shown as given, like the title, so callers must pass text that is already translated.
   */
  subtitle: string
  onPress: () => void
  testID?: string
}

/** A way onward on a card: what it does, and in muted type what that means. */
export function MenuRow({ icon, title, subtitle, onPress, testID }: Props) {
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
        <Text style={styles.subtitle}>{subtitle}</Text>
      </View>
      <Icon name="chevron-right" size={18} color={theme.color.muted} />
    </Pressable>
  )
}

/**
 * The icon's radius is half its width and height, which makes it a circle; change the three
 * together.
 */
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
