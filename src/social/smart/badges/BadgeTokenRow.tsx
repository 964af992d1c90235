/*
 * Shows a traded token's symbol beside a small label for its trust badge. The badge is looked up
 * by token key, and trustLook turns it into a text, a colour and an icon. A token without a badge
 * gets a muted label instead.
 */
import { StyleSheet, View } from 'react-native'
import type { PnlSummary } from '../../../api/social'
import { useT } from '../../../i18n/i18n'
import { Icon } from '../../../ui/Icon'
import { Text } from '../../../ui/Text'
import { type Palette, useTheme, useThemedStyles } from '../../../ui/theme'
import { trustLook } from '../../badges/trustLook'
import { useTokenBadge } from '../../badges/useTokenBadge'

/**
 * The type of one position: NonNullable removes the undefined of the optional list, and [number]
 * takes its element.
 */
type Props = { pos: NonNullable<PnlSummary['positions']>[number] }

/** A token that the user traded, and how far it can be trusted. */
export function BadgeTokenRow({ pos }: Props) {
  const t = useT()
  // The palette goes to trustLook, so the badge's colour fits the current theme.
  const { color } = useTheme()
  const styles = useThemedStyles(makeStyles)
  const found = useTokenBadge(pos.tokenKey)
  // The fallback has no icon, so none is drawn for it. The same ink colours the border, the icon
  // and the text.
  const { label, ink, icon } = found
    ? trustLook(found.badge, color)
    : { label: '未标注', ink: color.muted }
  return (
    <View style={styles.row}>
      <Text numberOfLines={1} style={styles.symbol}>
        {pos.symbol || pos.tokenKey}
      </Text>
      <View style={[styles.label, { borderColor: ink }]}>
        {icon && <Icon filled={icon === 'verified'} name={icon} size={10} color={ink} />}
        <Text style={{ fontSize: 11, fontWeight: '700', color: ink }}>{t(label)}</Text>
      </View>
    </View>
  )
}

/**
 * A function of the palette, so the styles can be made for each theme. The ink isn't part of them
 * because it differs from row to row.
 */
const makeStyles = (color: Palette) =>
  StyleSheet.create({
    row: {
      flexDirection: 'row',
      alignItems: 'center',
      justifyContent: 'space-between',
      gap: 10,
      paddingVertical: 9,
    },
    symbol: { flex: 1, fontSize: 14, fontWeight: '700', color: color.text },
    label: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: 3,
      paddingHorizontal: 7,
      paddingVertical: 2,
      borderWidth: 1,
      borderRadius: 8,
    },
  })
