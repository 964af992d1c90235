/*
 * Draws a row of four shortcuts from the assets to sending, receiving, history and approvals. Each
 * press only navigates, without parameters, so the target screen starts without a preselected
 * token or chain from here.
 */
import { useNavigation } from '@react-navigation/native'
import { Pressable, StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { Icon, type IconName } from '../../ui/Icon'
import { Text } from '../../ui/Text'
import { theme } from '../../ui/theme'

export function AssetActions() {
  const t = useT()
  const { navigate } = useNavigation()
  // Built during render because the labels come from `t`. The icon name doubles as React key and
  // test ID suffix, so "send" gives "assets-send", and two actions can't share an icon.
  const actions: { icon: IconName; label: string; open: () => void }[] = [
    { icon: 'send', label: t('发送'), open: () => navigate('Send') },
    { icon: 'receive', label: t('接收'), open: () => navigate('Receive') },
    { icon: 'history', label: t('历史'), open: () => navigate('History') },
    { icon: 'shield', label: t('授权', '授权管理'), open: () => navigate('Approvals') },
  ]
  return (
    <View style={styles.actions}>
      {actions.map(({ icon, label, open }) => (
        <Pressable
          key={icon}
          style={styles.action}
          onPress={open}
          accessibilityRole="button"
          testID={`assets-${icon}`}
        >
          <View style={styles.tile}>
            <Icon name={icon} size={20} color={theme.color.primary} />
          </View>
          <Text
            numberOfLines={1}
            adjustsFontSizeToFit
            minimumFontScale={0.7}
            style={{ fontSize: 13 }}
          >
            {label}
          </Text>
        </Pressable>
      ))}
    </View>
  )
}

/**
 * `flex: 1` gives the buttons equal shares of one row; another action would narrow them, not wrap.
 * The negative margin widens the row by 8 on both sides.
 */
const styles = StyleSheet.create({
  actions: { flexDirection: 'row', marginVertical: 14, marginHorizontal: -8 },
  action: { flex: 1, alignItems: 'center', gap: 7, paddingHorizontal: 2 },
  tile: {
    width: 46,
    height: 46,
    borderRadius: theme.radius.lg,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: theme.color.surface,
  },
})
