/*
 * Draws a tappable row that leads to another screen: an icon tile, a label with an optional hint,
 * a count and a chevron. EntryRow translates its texts itself, so callers pass source texts. The
 * styles come from makeStyles by way of the theme hooks, which supply the palette.
 */
import { Pressable, StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { Icon, type IconName } from '../../ui/Icon'
import { Text } from '../../ui/Text'
import { type Palette, useTheme, useThemedStyles } from '../../ui/theme'
import { CountBadge } from '../list/CountBadge'

type Props = {
  icon: IconName
  /** Source texts. */
  label: string
  /**
   * An empty string counts as no hint. The `!!` at its use turns it into false, because React
   * Native doesn't accept a bare string outside a Text.
   */
  hint?: string
  count?: number
  onPress: () => void
}

/** The way to another screen about people. */
export function EntryRow({ icon, label, hint, count = 0, onPress }: Props) {
  const t = useT()
  const styles = useThemedStyles(makeStyles)
  const { color } = useTheme()
  return (
    <Pressable role="button" onPress={onPress} style={styles.row}>
      <View style={styles.tile}>
        <Icon name={icon} size={21} color={color.primary} />
      </View>
      <View style={{ flex: 1, gap: 2 }}>
        <Text style={styles.label}>{t(label)}</Text>
        {!!hint && <Text style={styles.hint}>{t(hint)}</Text>}
      </View>
      <CountBadge count={count} />
      <Icon name="chevron-right" size={17} color={color.faint} />
    </Pressable>
  )
}

/**
 * Defined outside the component, so useThemedStyles gets the same function on every render.
 */
const makeStyles = (color: Palette) =>
  StyleSheet.create({
    row: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: 12,
      paddingHorizontal: 16,
      paddingVertical: 10,
    },
    tile: {
      width: 42,
      height: 42,
      borderRadius: 12,
      alignItems: 'center',
      justifyContent: 'center',
      backgroundColor: color.primaryTint,
    },
    label: { fontSize: 15, fontWeight: '600', color: color.text },
    hint: { fontSize: 13, color: color.muted },
  })
