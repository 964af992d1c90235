import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { useT } from '../../i18n/i18n'
import { Icon } from '../../ui/Icon'
import { Text } from '../../ui/Text'
import { useTheme } from '../../ui/theme'
import { trustLook } from '../badges/trustLook'
import { useTokenBadge } from '../badges/useTokenBadge'

type Props = { tokenKey?: string | null; style?: StyleProp<ViewStyle> }

/** Whether a token can be trusted, where the service knows. */
export function TokenTrustChip({ tokenKey, style }: Props) {
  const t = useT()
  const { color } = useTheme()
  const found = useTokenBadge(tokenKey)
  if (!found) return null

  const { label, ink, icon } = trustLook(found.badge, color)
  return (
    <View style={[styles.chip, { borderColor: ink }, style]}>
      <Icon name={icon} size={10} color={ink} filled={icon === 'verified'} />
      <Text style={{ fontSize: 11, fontWeight: '600', color: ink }}>{t(label)}</Text>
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
    borderRadius: 8,
  },
})
