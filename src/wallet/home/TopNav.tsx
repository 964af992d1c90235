import { useNavigation } from '@react-navigation/native'
import { useEffect, useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { useSession } from '../../account/session'
import { AnyCodeScanner } from '../../app/links/AnyCodeScanner'
import { BRAND } from '../../i18n/brand'
import { useT } from '../../i18n/i18n'
import { Icon, type IconName } from '../../ui/Icon'
import { Text } from '../../ui/Text'
import { theme } from '../../ui/theme'
import { bellUnread, useInbox } from './useInbox'

const POLL_MS = 30_000

export function TopNav() {
  const t = useT()
  const navigation = useNavigation()
  const [scanning, setScanning] = useState(false)
  const userId = useSession((session) => session.user?.id)
  const refresh = useInbox((inbox) => inbox.refresh)
  const lit = useInbox((inbox) => bellUnread(inbox.unreadBy) > 0)
  const alarming = useInbox((inbox) => inbox.unreadBy.security > 0)

  // Another user has other news.
  useEffect(() => {
    void refresh()
    const timer = setInterval(() => void refresh(), POLL_MS)
    return () => clearInterval(timer)
  }, [refresh, userId])

  const button = (icon: IconName, label: string, onPress: () => void, dot?: string) => (
    <Pressable
      style={styles.button}
      onPress={onPress}
      hitSlop={4}
      accessibilityRole="button"
      accessibilityLabel={t(label)}
      testID={`top-${icon}`}
    >
      <Icon name={icon} size={22} color={theme.color.text} />
      {dot && <View style={[styles.dot, { backgroundColor: dot }]} testID={`${icon}-dot`} />}
    </Pressable>
  )

  return (
    <View style={styles.bar}>
      <Text style={styles.name}>{BRAND.short}</Text>
      {button('scan', '扫一扫', () => setScanning(true))}
      {button(
        'bell',
        '消息',
        () => navigation.navigate('Notifications'),
        lit ? (alarming ? theme.color.red : theme.color.primary) : undefined,
      )}
      {button('gear', '设置', () => navigation.navigate('Settings'))}
      <AnyCodeScanner visible={scanning} onClose={() => setScanning(false)} />
    </View>
  )
}

const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    height: 52,
    paddingStart: 16,
    paddingEnd: 8,
  },
  name: { flex: 1, fontFamily: theme.ff.display, fontSize: 22, color: theme.color.text },
  button: { width: 42, height: 42, alignItems: 'center', justifyContent: 'center' },
  dot: { position: 'absolute', top: 9, end: 9, width: 8, height: 8, borderRadius: 4 },
})
