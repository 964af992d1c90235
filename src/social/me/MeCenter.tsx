import { useNavigation } from '@react-navigation/native'
import { ScrollView, View } from 'react-native'
import { useSession } from '../../account/session'
import { useT } from '../../i18n/i18n'
import { WalletHeader } from '../../ui/headers'
import { Note } from '../../ui/Note'
import { S } from '../../ui/theme'
import { IdentityCard } from './IdentityCard'
import { MenuGroup } from './MenuGroup'
import { useMe } from './useMe'

/** The way to everything that is the user's own. */
export function MeCenter() {
  const t = useT()
  const { goBack } = useNavigation()
  const userId = useSession((session) => session.user?.id)
  return (
    <View style={S.screen}>
      <WalletHeader title={t('我的')} onBack={goBack} />
      {userId === undefined ? <SignedOut /> : <SignedIn key={userId} userId={userId} />}
    </View>
  )
}

function SignedOut() {
  const t = useT()
  const openOnboarding = useSession((session) => session.openOnboarding)
  return (
    <View style={{ flex: 1, justifyContent: 'center' }}>
      <Note
        icon="user"
        text={t('登录后管理你的账号')}
        action={t('登录 / 注册')}
        onPress={() => openOnboarding('create')}
      />
    </View>
  )
}

function SignedIn({ userId }: { userId: number }) {
  const { navigate } = useNavigation()
  const { profile, loading, setProfile, unread } = useMe()

  return (
    <ScrollView contentContainerStyle={{ padding: 16, paddingBottom: 40 }}>
      <IdentityCard userId={userId} profile={profile} loading={loading} onSaved={setProfile} />
      <MenuGroup
        title="关系"
        rows={[
          { label: '好友', count: unread.friendRequests, open: () => navigate('FriendList') },
          {
            label: '我的群聊',
            open: () => navigate('ConversationList', { groupsOnly: true }),
          },
          { label: '我的二维码', open: () => navigate('MyQrCode') },
          { label: '黑名单', open: () => navigate('BlockList') },
        ]}
      />
      <MenuGroup
        title="内容"
        rows={[
          { label: '互动', count: unread.social, open: () => navigate('Interactions') },
          { label: '我的主页', open: () => navigate('Profile') },
          { label: '我的直播', open: () => navigate('MyLive') },
          { label: '我的红包', count: unread.redpackets, open: () => navigate('MyRedpackets') },
          { label: '首页领取记录', open: () => navigate('HongbaoMine') },
        ]}
      />
      <MenuGroup
        title="聪明钱"
        rows={[
          { label: '关注交易者', open: () => navigate('Traders') },
          { label: '聪明钱频道', open: () => navigate('SmartMoney') },
          { label: '提醒', open: () => navigate('Alerts') },
          { label: '徽章墙', open: () => navigate('BadgeWall') },
        ]}
      />
      <MenuGroup
        title="通知与设置"
        rows={[
          { label: '消息中心', open: () => navigate('Notifications') },
          { label: '推送管理', open: () => navigate('PushSettings') },
          { label: '设置', open: () => navigate('Settings') },
        ]}
      />
    </ScrollView>
  )
}
