import { StyleSheet, View } from 'react-native'
import type { PnlSummary } from '../../../api/social'
import { useT } from '../../../i18n/i18n'
import { Icon, type IconName } from '../../../ui/Icon'
import { Text } from '../../../ui/Text'
import { type Palette, useTheme, useThemedStyles } from '../../../ui/theme'
import { useTokenBadge } from '../../badges/useTokenBadge'
import { AMBER } from './achievements'

type Props = { pos: NonNullable<PnlSummary['positions']>[number] }
type Trust = { label: string; ink: string; icon?: IconName }

/** A token that the user traded, and how far it can be trusted. */
export function BadgeTokenRow({ pos }: Props) {
  const t = useT()
  const { color } = useTheme()
  const styles = useThemedStyles(makeStyles)
  const badge = useTokenBadge(pos.tokenKey)?.badge
  const { label, ink, icon } = trustOf(badge, color)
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

function trustOf(badge: string | undefined, color: Palette): Trust {
  switch (badge) {
    case undefined:
      return { label: '未标注', ink: color.muted }
    case 'verified':
      return { label: '已验证', ink: color.green, icon: 'verified' }
    case 'scam':
      return { label: '风险', ink: color.red, icon: 'warning' }
    default:
      return { label: '谨慎', ink: AMBER, icon: 'warning' }
  }
}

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
      borderRadius: 6,
    },
  })
