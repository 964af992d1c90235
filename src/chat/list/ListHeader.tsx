/*
 * Draws the header of the chat list where no tab provides one, with the way to the contacts and to
 * a menu. The menu and the scanner share one state, so at most one of them is visible. Choosing
 * the scan entry moves from the first to the second, and a scanned handle goes to openChat.
 */
import { useNavigation } from '@react-navigation/native'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { HeaderIcon, SubHeader } from '../../ui/headers'
import { color } from '../../ui/theme'
import { PersonScanner } from '../people/PersonScanner'
import { useOpenChat } from '../people/useOpenChat'
import { useChat } from '../store/useChat'
import { useConnecting } from '../store/useConnecting'
import { ListMenu } from './ListMenu'

export function ListHeader({ groupsOnly }: { groupsOnly: boolean }) {
  const t = useT()
  const { navigate } = useNavigation()
  const openChat = useOpenChat({ failure: ['无法发起会话', '请检查用户名'] })
  const isConnecting = useConnecting()
  // Selects a yes or no instead of the number, as the dot looks the same for 1 request and for 5.
  const hasRequests = useChat((chat) => chat.friendReqCount > 0)
  // Undefined when both are closed. onClose of the menu clears this and onScan sets it, so onScan
  // has to come last.
  const [layer, setLayer] = useState<'menu' | 'scanner'>()

  return (
    <>
      <SubHeader
        about={isConnecting ? t('连接中…') : undefined}
        title={groupsOnly ? t('我的群聊') : t('消息', '聊天列表')}
        right={
          <>
            <View>
              <HeaderIcon icon="user" label={t('通讯录')} onPress={() => navigate('FriendList')} />
              {hasRequests && <View style={styles.dot} />}
            </View>
            <HeaderIcon icon="plus" label={t('更多')} onPress={() => setLayer('menu')} />
          </>
        }
      />
      <ListMenu
        visible={layer === 'menu'}
        onClose={() => setLayer(undefined)}
        onScan={() => setLayer('scanner')}
      />
      <PersonScanner
        visible={layer === 'scanner'}
        onClose={() => setLayer(undefined)}
        onHandle={(handle) => openChat({ handle })}
      />
    </>
  )
}

const styles = StyleSheet.create({
  dot: {
    position: 'absolute',
    top: 7,
    end: -2,
    width: 8,
    height: 8,
    borderRadius: 4,
    backgroundColor: color.redInk,
  },
})
