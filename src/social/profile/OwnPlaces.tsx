import { Pressable, StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { useStack } from '../../navigation/useStack'
import { Icon, type IconName } from '../../ui/Icon'
import { Text } from '../../ui/Text'
import { S, useTheme } from '../../ui/theme'

type Place = {
  icon: IconName
  label: string
  screen: 'MyQrCode' | 'BadgeWall' | 'Traders' | 'SmartMoney' | 'Alerts'
}

const PLACES: readonly Place[] = [
  { icon: 'qr', label: '我的二维码名片', screen: 'MyQrCode' },
  { icon: 'trophy', label: '徽章墙', screen: 'BadgeWall' },
  { icon: 'radar', label: '关注交易者', screen: 'Traders' },
  { icon: 'compass', label: '聪明钱频道', screen: 'SmartMoney' },
  { icon: 'bell', label: '提醒', screen: 'Alerts' },
]

/** Ways on from the user's own profile. */
export function OwnPlaces() {
  const t = useT()
  const { color } = useTheme()
  const { navigate } = useStack()
  return (
    <View style={[S.card, { paddingVertical: 4 }]}>
      {PLACES.map(({ icon, label, screen }, index) => (
        <Pressable
          key={screen}
          role="button"
          onPress={() => navigate(screen)}
          style={[S.row, styles.row, index === PLACES.length - 1 && S.rowLast]}
        >
          <Icon name={icon} size={18} color={color.muted} />
          <Text style={[styles.label, { color: color.text }]}>{t(label)}</Text>
          <Icon name="chevron-right" size={18} color={color.faint} />
        </Pressable>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  row: { gap: 12 },
  label: { flex: 1, fontSize: 15, fontWeight: '600' },
})
