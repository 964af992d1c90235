import { useFocusEffect, useNavigation } from '@react-navigation/native'
import { useCallback, useEffect, useState } from 'react'
import { FlatList, Keyboard, StyleSheet, View } from 'react-native'
import type { UserBrief } from '../../api/social'
import { useT } from '../../i18n/i18n'
import { useStack } from '../../navigation/useStack'
import { Alert } from '../../platform/alert'
import { MenuRow } from '../../ui/MenuRow'
import { LoadNote, Note } from '../../ui/Note'
import { overList, SearchField } from '../../ui/SearchField'
import { Text } from '../../ui/Text'
import { S } from '../../ui/theme'
import { useBusy } from '../../ui/useBusy'
import { followedPeople } from '../groups/followedPeople'
import { personName } from '../groups/personName'
import { useChat } from '../store/useChat'
import { OwnScreen } from './OwnScreen'
import { StrangerRow } from './StrangerRow'
import { useAskFriend } from './useAskFriend'
import { useUserSearch } from './useUserSearch'

/** Finds people to talk with or to befriend. */
export function NewChat() {
  return (
    <OwnScreen title="加好友">
      <Entries />
      <People />
    </OwnScreen>
  )
}

function Entries() {
  const t = useT()
  const { navigate } = useNavigation()
  const friendRequests = useChat((chat) => chat.friendReqCount)
  useFocusEffect(useCallback(() => void useChat.getState().loadFriendReqCount(), []))
  return (
    <View style={{ paddingHorizontal: 16 }}>
      <MenuRow
        icon="user-plus"
        title={t('新的朋友')}
        count={friendRequests}
        onPress={() => navigate('FriendRequests')}
      />
      <MenuRow icon="qr" title={t('我的二维码')} onPress={() => navigate('MyQrCode')} />
    </View>
  )
}

function People() {
  const t = useT()
  const [text, setText] = useState('')
  const { users, status, retry } = useUserSearch(text)
  const [followed, setFollowed] = useState<UserBrief[]>([])
  const asking = useAskFriend()
  const startChat = useStartChat()
  const isSearch = text.trim() !== ''

  useEffect(() => {
    followedPeople().then(setFollowed, () => {}) // a search finds them too
  }, [])

  return (
    <>
      <SearchField
        value={text}
        onChangeText={setText}
        placeholder={t('搜索用户名或昵称')}
        style={overList}
      />
      <FlatList
        data={isSearch ? users : followed}
        extraData={asking}
        keyExtractor={({ userId }) => String(userId)}
        keyboardShouldPersistTaps="handled"
        keyboardDismissMode="on-drag"
        ListHeaderComponent={
          isSearch || followed.length === 0 ? null : (
            <Text role="heading" style={styles.heading}>
              {t('我关注的人')}
            </Text>
          )
        }
        ListEmptyComponent={
          isSearch ? (
            <LoadNote
              icon="search"
              load={{ status }}
              empty={t('没有找到相关用户')}
              onRetry={retry}
            />
          ) : (
            <Note icon="user-plus" text={t('搜索用户名或昵称来添加朋友')} />
          )
        }
        renderItem={({ item }) => (
          <StrangerRow person={item} asking={asking} onPress={() => void startChat(item)} />
        )}
      />
    </>
  )
}

/** The chat takes the place of this screen. */
function useStartChat() {
  const t = useT()
  const navigation = useStack()
  const { run } = useBusy()

  return (person: UserBrief) =>
    run(async () => {
      Keyboard.dismiss()
      const convId = await useChat.getState().startChat({ userId: person.userId })
      // The user has gone elsewhere meanwhile.
      if (!navigation.isFocused()) return
      if (convId) navigation.replace('ChatRoom', { convId, title: personName(person) })
      else Alert.alert(t('无法发起会话'), t('对方可能限制了私信,先加好友试试'))
    })
}

const styles = StyleSheet.create({
  heading: { ...S.label, marginBottom: 0, paddingHorizontal: 16, paddingVertical: 8 },
})
