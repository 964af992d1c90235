import { useNavigation } from '@react-navigation/native'
import { useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { HeaderIcon } from '../../social/kit/HeaderIcon'
import { BackButton } from '../../ui/BackButton'
import { Icon } from '../../ui/Icon'
import { Text } from '../../ui/Text'
import { type Palette, useThemedStyles } from '../../ui/theme'
import { useChat } from '../store/useChat'
import { ChatScanner } from './ChatScanner'
import { ListMenu } from './ListMenu'

export function ListHeader({ groupsOnly }: { groupsOnly: boolean }) {
  const t = useT()
  const styles = useThemedStyles(makeStyles)
  const { goBack, navigate } = useNavigation()
  const hasRequests = useChat((chat) => chat.friendReqCount > 0)
  const [layer, setLayer] = useState<'menu' | 'scanner'>()

  return (
    <View style={styles.bar}>
      <BackButton onPress={goBack} style={styles.side} />
      <Text role="heading" numberOfLines={1} style={styles.title}>
        {groupsOnly ? t('我的群聊') : t('消息', '聊天列表')}
      </Text>
      <View style={[styles.side, styles.buttons]}>
        <Pressable
          role="button"
          aria-label={t('通讯录')}
          hitSlop={8}
          onPress={() => navigate('FriendList')}
        >
          <Icon name="user" />
          {hasRequests && <View style={styles.dot} />}
        </Pressable>
        <HeaderIcon icon="plus" label={t('更多')} onPress={() => setLayer('menu')} />
      </View>
      <ListMenu
        visible={layer === 'menu'}
        onClose={() => setLayer(undefined)}
        onScan={() => setLayer('scanner')}
      />
      <ChatScanner visible={layer === 'scanner'} onClose={() => setLayer(undefined)} />
    </View>
  )
}

const makeStyles = (color: Palette) =>
  StyleSheet.create({
    bar: { height: 52, flexDirection: 'row', alignItems: 'center', paddingHorizontal: 12 },
    side: { width: 72 },
    buttons: { flexDirection: 'row', justifyContent: 'flex-end', gap: 16 },
    title: { flex: 1, textAlign: 'center', fontSize: 17, fontWeight: '700', color: color.text },
    dot: {
      position: 'absolute',
      top: -1,
      end: -2,
      width: 8,
      height: 8,
      borderRadius: 4,
      backgroundColor: color.red,
    },
  })
