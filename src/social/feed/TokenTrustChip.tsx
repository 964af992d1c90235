/*
 * Draws a small outlined chip with an icon and a translated label for the badge found under a
 * token key. One tone colours the border, the icon and the text. The caller's style comes last, so
 * it can override the chip's own.
 */
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { useT } from '../../i18n/i18n'
import { Icon, type IconName } from '../../ui/Icon'
import { Text } from '../../ui/Text'
import { useTheme } from '../../ui/theme'
import { useTokenBadge } from '../badges/useTokenBadge'

type Props = { tokenKey?: string | null; style?: StyleProp<ViewStyle> }

/** Whether a token can be trusted, where the service knows. */
export function TokenTrustChip({ tokenKey, style }: Props) {
  const t = useT()
  const { color } = useTheme()
  const found = useTokenBadge(tokenKey)
  // Without a badge nothing is drawn, so such a token gets no verdict at all.
  if (!found) return null

  // Any badge other than 'verified' and 'scam' ends in the caution case, including values added
  // later.
  const [tone, icon, label]: [string, IconName, string] =
    found.badge === 'verified'
      ? [color.green, 'verified', '已验证']
      : found.badge === 'scam'
        ? [color.red, 'warning', '风险']
        : ['#c88a04', 'warning', '谨慎']
  return (
    <View style={[styles.chip, { borderColor: tone }, style]}>
      <Icon name={icon} size={10} color={tone} filled={icon === 'verified'} />
      <Text style={{ fontSize: 10, fontWeight: '600', color: tone }}>{t(label)}</Text>
    </View>
  )
}

const styles = StyleSheet.create({
  chip: {
    flexDirection: 'row',
    alignItems: 'center',
    alignSelf: 'flex-start',
    gap: 3,
    paddingHorizontal: 6,
    paddingVertical: 2,
    borderWidth: 1,
    borderRadius: 6,
  },
})
