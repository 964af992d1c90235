/*
 * Finds people to chat with: first those whom the user follows, then the results of a search. Both
 * are shown by PeopleSearch, and here a tap on a person opens a chat, whereas on AddFriends it
 * opens the profile.
 */
import { useNavigation } from '@react-navigation/native'
import { View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { EmptyState } from '../../ui/EmptyState'
import { MenuRow } from '../../ui/MenuRow'
import { answerOf, useLoad } from '../../ui/useLoad'
import { NewFriendsRow } from './NewFriendsRow'
import { PeopleScreen } from './PeopleScreen'
import { PeopleSearch } from './PeopleSearch'
import { followedPeople } from './people'
import { useOpenChat } from './useOpenChat'

/** Finds people to chat with or to add as friends. */
export function NewChat() {
  return (
    <PeopleScreen title="加好友">
      <People />
    </PeopleScreen>
  )
}

function People() {
  const t = useT()
  const { navigate } = useNavigation()
  const openChat = useOpenChat({
    replaces: true,
    failure: ['无法发起会话', '对方可能限制了私信,先加好友试试'],
  })
  // Only the answer is used. While it is missing, also after a failure, PeopleSearch falls back to
  // an empty list and shows the EmptyState below, so the search works without it.
  const { load } = useLoad('', followedPeople, 'followed')
  return (
    <>
      <View style={{ paddingHorizontal: 16 }}>
        <NewFriendsRow />
        <MenuRow icon="qr" title={t('我的二维码')} onPress={() => navigate('MyQrCode')} />
      </View>
      <PeopleSearch known={answerOf(load)} heading={t('我关注的人')} onPress={openChat}>
        <EmptyState icon="user-plus" text={t('搜索用户名或昵称来添加朋友')} />
      </PeopleSearch>
    </>
  )
}
