import { useNavigation } from '@react-navigation/native'
import { useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { useSession } from '../../account/session'
import { AnyCodeScanner } from '../../app/links/AnyCodeScanner'
import { useChat } from '../../chat/store/useChat'
import { useT } from '../../i18n/i18n'
import { Icon, type IconName } from '../../ui/Icon'
import { Text } from '../../ui/Text'
import { theme } from '../../ui/theme'
import { PublishSheet } from '../strips/PublishSheet'
import { SocialAvatar } from './SocialAvatar'

export function SocialTopBar() {
  const t = useT()
  const { navigate } = useNavigation()
  const userId = useSession(({ user }) => user?.id ?? 0)
  const hasRequests = useChat(({ friendReqCount }) => friendReqCount > 0)
  const [open, setOpen] = useState<'scanner' | 'publish' | null>(null)
  const close = () => setOpen(null)

  const button = (icon: IconName, label: string, onPress: () => void) => (
    <Pressable
      role="button"
      aria-label={t(label)}
      hitSlop={4}
      onPress={onPress}
      style={styles.button}
    >
      <Icon name={icon} size={22} color={theme.color.text} />
    </Pressable>
  )

  return (
    <View style={styles.bar}>
      <Text role="heading" style={styles.title}>
        {t('社交')}
      </Text>
      {button('search', '搜索', () => navigate('SocialSearch'))}
      {button('scan', '扫一扫', () => setOpen('scanner'))}
      {button('plus', '发布', () => setOpen('publish'))}
      <Pressable
        role="button"
        aria-label={t('我的')}
        onPress={() => navigate('Me')}
        style={styles.button}
      >
        <SocialAvatar seed={`u-${userId}`} size={30} />
        {hasRequests && <View style={styles.dot} />}
      </Pressable>
      <AnyCodeScanner visible={open === 'scanner'} onClose={close} />
      <PublishSheet visible={open === 'publish'} onClose={close} />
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
  title: { flex: 1, fontFamily: theme.ff.display, fontSize: 22, color: theme.color.text },
  button: { width: 42, height: 42, alignItems: 'center', justifyContent: 'center' },
  dot: {
    position: 'absolute',
    top: 5,
    end: 5,
    width: 9,
    height: 9,
    borderRadius: 5,
    backgroundColor: theme.color.red,
  },
})
