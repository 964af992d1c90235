/*
 * Lays out an icon, texts, a count badge and a chevron as one touch area, which dims while
 * pressed.
 */
import { StyleSheet, View } from 'react-native'
import { CountBadge } from './CountBadge'
import { Icon, type IconName } from './Icon'
import { Text } from './Text'
import { Touch } from './Touch'
import { color, disc, inRow, S } from './theme'
import { useSingleTap } from './useSingleTap'

type Props = {
  icon: IconName
  title: string
  subtitle?: string
  /** Number of unread items. */
  count?: number
  onPress: () => void
  testID?: string
}

/** A menu item with a title and an explanation. */
export function MenuRow({ icon, title, subtitle, count = 0, onPress, testID }: Props) {
  // `Touch` gets the handler returned by the hook. Passing `onPress` directly would bypass it.
  const press = useSingleTap(onPress)
  // `!!` turns an empty subtitle into `false`, because React Native doesn't accept a bare string
  // outside a `Text`. The texts take the remaining width, which pushes the badge and the chevron
  // to the end.
  return (
    <Touch
      onPress={press}
      testID={testID}
      style={({ pressed }) => [styles.row, pressed && { opacity: 0.6 }]}
    >
      <View style={styles.icon}>
        <Icon name={icon} size={20} color={color.primary} />
      </View>
      <View style={{ flex: 1 }}>
        <Text style={S.name}>{title}</Text>
        {!!subtitle && <Text style={styles.subtitle}>{subtitle}</Text>}
      </View>
      <CountBadge count={count} />
      <Icon name="chevron-right" size={18} color={color.muted} />
    </Touch>
  )
}

const styles = StyleSheet.create({
  row: { ...inRow, gap: 12, paddingVertical: 12 },
  icon: { ...disc(40), backgroundColor: color.primaryTint },
  subtitle: { fontSize: 13, lineHeight: 18, color: color.muted, marginTop: 2 },
})
