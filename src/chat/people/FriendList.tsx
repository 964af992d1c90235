/*
 * Shows friends and groups under two segments that share one filter field. Contacts holds the
 * segment, the filter and the load of the friends, and hands them down; the friends' answer thus
 * outlives a switch to the groups, and their number can stand in the segment's label. The groups
 * are not loaded separately but picked from the conversations in the chat store, which are
 * refreshed when the screen gains focus. Filtering works on what is already loaded.
 */
import { useFocusEffect, useNavigation } from '@react-navigation/native'
import { useCallback, useState } from 'react'
import { FlatList, View } from 'react-native'
import type { UserBrief } from '../../api/social'
import { useT } from '../../i18n/i18n'
import { EmptyState, LoadState } from '../../ui/EmptyState'
import { MenuRow } from '../../ui/MenuRow'
import { PillButton } from '../../ui/PillButton'
import { overList, SearchField } from '../../ui/SearchField'
import { Segments } from '../../ui/segments'
import { answerOf, type Load, useFreshLoad } from '../../ui/useLoad'
import { ConversationRow } from '../list/ConversationRow'
import type { Conversation } from '../store/records'
import { useChat } from '../store/useChat'
import { NewFriendsRow } from './NewFriendsRow'
import { PeopleScreen } from './PeopleScreen'
import { PersonRow } from './PersonRow'
import { askFriends, personMatches } from './people'
import { useOpenChat } from './useOpenChat'

/** The user's friends and groups. */
export function FriendList() {
  return (
    <PeopleScreen title="通讯录">
      <Contacts />
    </PeopleScreen>
  )
}

function Contacts() {
  const t = useT()
  const { navigate } = useNavigation()
  const conversations = useChat((chat) => chat.conversations)
  const friends = useFreshLoad('friends', askFriends, 'friends')
  // This is 0 until the friends have loaded, and counted then leaves the number out of the label.
  const friendCount = answerOf(friends.load)?.length ?? 0
  const [segment, setSegment] = useState<'friends' | 'groups'>('friends')
  const [filter, setFilter] = useState('')

  // The callback must keep its identity: useFocusEffect runs again when it gets a new one, and
  // loading changes the store that this component reads. `void` drops the promise, since an effect
  // may return only a cleanup function.
  useFocusEffect(useCallback(() => void useChat.getState().loadConversations(), []))

  const groups = conversations.filter(({ type }) => type === 'group')
  // With 3 friends the label becomes "好友 · 3"; with none it stays "好友".
  const counted = (label: string, count: number) => (count > 0 ? `${label} · ${count}` : label)

  return (
    <>
      <View style={{ paddingHorizontal: 16 }}>
        <NewFriendsRow />
        <MenuRow icon="shield" title={t('黑名单')} onPress={() => navigate('BlockList')} />
      </View>
      <View style={{ paddingHorizontal: 16, paddingTop: 8 }}>
        <Segments
          value={segment}
          options={[
            { key: 'friends', label: counted(t('好友'), friendCount) },
            { key: 'groups', label: counted(t('群聊', '群聊列表'), groups.length) },
          ]}
          onChange={(key) => {
            setSegment(key)
            // A name typed to find a friend would otherwise go on hiding groups under the other
            // segment.
            setFilter('')
          }}
        />
      </View>
      <SearchField
        value={filter}
        onChangeText={setFilter}
        placeholder={t(segment === 'friends' ? '搜索好友' : '搜索群聊')}
        style={overList}
      />
      {segment === 'friends' ? (
        <Friends friends={friends} filter={filter} />
      ) : (
        <Groups groups={groups} filter={filter} />
      )}
    </>
  )
}

type FriendsProps = {
  friends: { load: Load<UserBrief[]>; retry: () => void }
  filter: string
}

function Friends({ friends, filter }: FriendsProps) {
  const t = useT()
  const { navigate } = useNavigation()
  const openChat = useOpenChat()
  const { load, retry } = friends
  // Kept apart from the filtered data, to tell having no friends from having no match. Only a
  // ready load without friends offers the way to add some; loading, failure and a filter without
  // matches go to LoadState.
  const items = answerOf(load) ?? []
  return (
    <FlatList
      data={items.filter((friend) => personMatches(friend, filter))}
      keyExtractor={({ userId }) => String(userId)}
      keyboardShouldPersistTaps="handled"
      ListEmptyComponent={
        items.length === 0 && load.status === 'ready' ? (
          <EmptyState
            icon="user-plus"
            text={t('还没有好友,去添加朋友吧')}
            action={t('添加朋友')}
            onPress={() => navigate('AddFriends')}
          />
        ) : (
          <LoadState icon="search" load={load} empty={t('没有匹配的好友')} onRetry={retry} />
        )
      }
      renderItem={({ item }) => (
        <PersonRow person={item} onPress={() => navigate('Profile', { handle: item.handle })}>
          <PillButton label={t('发消息')} onPress={() => void openChat(item)} />
        </PersonRow>
      )}
    />
  )
}

function Groups({ groups, filter }: { groups: readonly Conversation[]; filter: string }) {
  const t = useT()
  // The groups have no load of their own, so this flag is turned into the status that LoadState
  // expects. It is shown only when there is no row to draw.
  const listFailed = useChat((chat) => chat.listFailed)
  // The filter " Ski " becomes "ski" and matches "Ski trip". A blank filter becomes an empty
  // string, which every title contains, so all groups are shown; a group without a title matches
  // only then.
  const query = filter.trim().toLowerCase()
  return (
    <FlatList
      data={groups.filter(({ title }) => (title ?? '').toLowerCase().includes(query))}
      keyExtractor={({ convId }) => String(convId)}
      keyboardShouldPersistTaps="handled"
      ListEmptyComponent={
        <LoadState
          icon="comment"
          load={{ status: listFailed ? 'failed' : 'ready' }}
          empty={t(query ? '没有匹配的群聊' : '还没有群聊')}
          onRetry={() => void useChat.getState().loadConversations()}
        />
      }
      renderItem={({ item }) => <ConversationRow conversation={item} />}
    />
  )
}
