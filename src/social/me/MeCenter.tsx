/*
 * Shows the signed-in user a menu of places to go, and a signed-out one an invitation to log in or
 * register. The session's user id decides between the two. The signed-in half loads the user's own
 * profile for the identity card and reads the numbers beside its rows from the chat, inbox and
 * red-packet stores. Whenever the screen gains focus it asks those stores to load again, and the
 * rows redraw when the stores change.
 */
import { useFocusEffect, useNavigation } from '@react-navigation/native'
import { useCallback } from 'react'
import { ScrollView, View } from 'react-native'
import { useSession } from '../../account/session'
import { Social } from '../../api/social'
import { useChat } from '../../chat/store/useChat'
import { useT } from '../../i18n/i18n'
import { useRp } from '../../redpacket/packets/useRp'
import { EmptyState } from '../../ui/EmptyState'
import { Screen } from '../../ui/headers'
import { Row, Rows } from '../../ui/rows'
import { answerOf, useFreshLoad } from '../../ui/useLoad'
import { useInbox } from '../../wallet/home/useInbox'
import { IdentityCard } from './IdentityCard'
import { usePendingCounts } from './usePendingCounts'

/** Links to the user's own profile, friends, posts and red packets. */
export function MeCenter() {
  const t = useT()
  // Selecting the id instead of the whole user keeps this component from rendering again when
  // other fields of the user change.
  const userId = useSession((session) => session.user?.id)
  // The user id is also the key of the signed-in half. A switch from user 7 to user 8 therefore
  // remounts it, so that local state of user 7, such as the loaded profile, does not carry over.
  return (
    <Screen title={t('我的')}>
      {userId === undefined ? <SignedOut /> : <SignedIn key={userId} userId={userId} />}
    </Screen>
  )
}

function SignedOut() {
  const t = useT()
  const openOnboarding = useSession((session) => session.openOnboarding)
  return (
    <View style={{ flex: 1, justifyContent: 'center' }}>
      <EmptyState
        icon="user"
        text={t('登录后管理你的账号')}
        action={t('登录 / 注册')}
        onPress={() => openOnboarding('create')}
      />
    </View>
  )
}

function SignedIn({ userId }: { userId: number }) {
  const t = useT()
  const { navigate } = useNavigation()
  const unread = usePendingCounts()
  // The loaded answer is also the place where an edit lands: onSaved swaps its profile field
  // through change and keeps the other fields, so the card shows the saved profile without another
  // request.
  const { load, change } = useFreshLoad('', Social.profile, 'own profile')
  const loadRedpackets = useRp((rp) => rp.loadBalances)
  const refreshInbox = useInbox((inbox) => inbox.refresh)
  // useFocusEffect runs its callback again when the callback's identity changes during focus.
  // Without useCallback, each render would start the three requests again, and their results could
  // cause the next render.
  useFocusEffect(
    useCallback(() => {
      // getState fetches the action without subscribing to the chat store. The three requests
      // start together and nothing waits for them, so a slow one does not delay the others.
      void useChat.getState().loadFriendReqCount()
      void loadRedpackets()
      void refreshInbox()
    }, [loadRedpackets, refreshInbox]),
  )

  return (
    <ScrollView contentContainerStyle={{ padding: 16, paddingBottom: 40 }}>
      <IdentityCard
        userId={userId}
        profile={answerOf(load)?.profile}
        loading={load.status === 'loading'}
        onSaved={(profile) => change((current) => ({ ...current, profile }))}
      />
      <Rows title={t('关系')}>
        <Row
          title={t('好友')}
          count={unread.friendRequests}
          onPress={() => navigate('FriendList')}
        />
        <Row
          title={t('我的群聊')}
          onPress={() => navigate('ConversationList', { groupsOnly: true })}
        />
        <Row title={t('我的二维码')} onPress={() => navigate('MyQrCode')} />
        <Row title={t('黑名单')} onPress={() => navigate('BlockList')} />
      </Rows>
      <Rows title={t('内容')}>
        <Row title={t('互动')} count={unread.social} onPress={() => navigate('Interactions')} />
        <Row title={t('我的主页')} onPress={() => navigate('Profile')} />
        <Row title={t('我的直播')} onPress={() => navigate('MyLive')} />
        <Row
          title={t('我的红包')}
          count={unread.redpackets}
          onPress={() => navigate('MyRedpackets')}
        />
        <Row title={t('首页领取记录')} onPress={() => navigate('HongbaoMine')} />
      </Rows>
      <Rows title={t('聪明钱')}>
        <Row title={t('关注交易者')} onPress={() => navigate('Traders')} />
        <Row title={t('聪明钱频道')} onPress={() => navigate('SmartMoney')} />
        <Row title={t('提醒')} onPress={() => navigate('Alerts')} />
        <Row title={t('徽章墙')} onPress={() => navigate('BadgeWall')} />
      </Rows>
      <Rows title={t('通知与设置')}>
        <Row title={t('消息中心')} onPress={() => navigate('Notifications')} />
        <Row title={t('推送管理')} onPress={() => navigate('PushSettings')} />
        <Row title={t('设置')} onPress={() => navigate('Settings')} />
      </Rows>
    </ScrollView>
  )
}
