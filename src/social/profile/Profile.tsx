/*
 * Shows a profile, either the signed-in user's own or the one named by the handle in the route.
 * Each variant loads through useProfile, shows the load state until an answer is ready, and then
 * stacks cards for the parts that the answer contains. If a handle turns out to belong to the
 * signed-in user, the view for others gives way to the own one, which adds editing, profit sharing
 * and shortcuts.
 */
import type { ReactNode } from 'react'
import { ScrollView } from 'react-native'
import { requireLogin } from '../../account/requireLogin'
import { useSession } from '../../account/session'
import { Radar } from '../../api/social'
import { useT } from '../../i18n/i18n'
import { useParams } from '../../navigation/useParams'
import { useStack } from '../../navigation/useStack'
import { EmptyState, LoadState } from '../../ui/EmptyState'
import { HeaderIcon, Screen } from '../../ui/headers'
import { Row, Rows } from '../../ui/rows'
import { answerOf, useLoad } from '../../ui/useLoad'
import { FIRST_TRACKED, isTracked } from '../kit/trackedTraders'
import { useModeration } from '../kit/useModeration'
import { TraderStatsCard } from '../smart/traders/TraderStatsCard'
import { EarnedCard, TradingCard, ValueCard } from './FigureCards'
import { ProfileActions } from './ProfileActions'
import { ProfileHead } from './ProfileHead'
import { TabCard } from './TabCard'
import { useProfile } from './useProfile'

/** The profile of a user. Without a handle, the signed-in user's own. */
export function Profile() {
  // The route may have no parameters at all, hence the fallback object. An empty handle is treated
  // like a missing one and opens the user's own profile.
  const { handle, sourceConvId } = useParams('Profile') ?? {}
  return handle ? <OthersProfile handle={handle} sourceConvId={sourceConvId} /> : <OwnProfile />
}

function OwnProfile() {
  const t = useT()
  const { navigate } = useStack()
  const isSignedIn = useSession(({ user }) => !!user)
  // The hook runs even for signed-out visitors, because hooks have to be called in the same order
  // on each render. The returns therefore come after it.
  const { load, retry, setProfile } = useProfile()
  const title = t('我的主页')

  // Comes before the check of the load, so that a visitor without an account sees the login prompt
  // and not a loading or error state.
  if (!isSignedIn) {
    return (
      <Frame title={title}>
        <EmptyState
          icon="user"
          text={t('登录后查看个人主页')}
          action={t('登录 / 注册')}
          onPress={requireLogin}
        />
      </Frame>
    )
  }
  // Past this point the load is ready and its answer can be read. The other states, including a
  // failure with its retry, are left to LoadState.
  if (load.status !== 'ready') {
    return (
      <Frame title={title}>
        <LoadState load={load} missing={t('用户不存在')} onRetry={retry} />
      </Frame>
    )
  }
  const { profile, valuation, pnl } = load.answer
  // The editor receives the current profile and a callback. Once it reports a saved profile,
  // setProfile updates this screen.
  const edit = () => navigate('ProfileEdit', { profile, onSaved: setProfile })
  return (
    <Frame title={title} right={<HeaderIcon icon="edit" label={t('编辑资料')} onPress={edit} />}>
      <ScrollView contentContainerStyle={{ padding: 16 }}>
        <ProfileHead profile={profile} noBio={t('还没有简介,点右上角编辑资料介绍一下自己。')} />
        {valuation && <ValueCard valuation={valuation} />}
        {pnl && <EarnedCard profile={profile} pnl={pnl} />}
        <TabCard isOwn {...load.answer} />
        <OwnPlaces />
      </ScrollView>
    </Frame>
  )
}

/** Links on the user's own profile. */
function OwnPlaces() {
  const t = useT()
  const { navigate } = useStack()
  return (
    <Rows>
      <Row icon="qr" title={t('我的二维码名片')} onPress={() => navigate('MyQrCode')} />
      <Row icon="trophy" title={t('徽章墙')} onPress={() => navigate('BadgeWall')} />
      <Row icon="radar" title={t('关注交易者')} onPress={() => navigate('Traders')} />
      <Row icon="compass" title={t('聪明钱频道')} onPress={() => navigate('SmartMoney')} />
      <Row icon="bell" title={t('提醒')} onPress={() => navigate('Alerts')} />
    </Rows>
  )
}

function OthersProfile({ handle, sourceConvId }: { handle: string; sourceConvId?: number }) {
  const t = useT()
  const { goBack } = useStack()
  // Undefined while signed out, so the comparison with the loaded profile below cannot match by
  // accident.
  const myId = useSession(({ user }) => user?.id)
  const { load, retry, follow } = useProfile(handle)
  // Blocking leaves the profile. No callback is given for a report, unlike on a post.
  const { openMore, sheets } = useModeration({ onBlocked: goBack })
  const title = t('个人主页')

  if (load.status !== 'ready') {
    return (
      <Frame title={title}>
        <LoadState load={load} missing={t('用户不存在')} onRetry={retry} />
      </Frame>
    )
  }
  const { profile, valuation, stats, address } = load.answer
  // The route holds a handle and the session an id, so ownership is settled only after the profile
  // has loaded. OwnProfile then makes its own request without a handle, and its answer can include
  // the profit and loss that this view does not use.
  if (profile.userId === myId) return <OwnProfile />
  const more = () => openMore({ kind: 'user', id: profile.userId, handle: profile.handle })
  return (
    <Frame title={title} right={<HeaderIcon icon="more" label={t('更多')} onPress={more} />}>
      <ScrollView contentContainerStyle={{ padding: 16 }}>
        <ProfileHead profile={profile} address={address}>
          <ProfileActions profile={profile} follow={follow} sourceConvId={sourceConvId} />
        </ProfileHead>
        <TrackedTrader userId={profile.userId} />
        {valuation && <ValueCard valuation={valuation} />}
        {stats && <TradingCard stats={stats} />}
        <TabCard {...load.answer} />
      </ScrollView>
      {sheets}
    </Frame>
  )
}

/** Statistics of a tracked trader. Empty for other users. */
function TrackedTrader({ userId }: { userId: number }) {
  // Tracked traders occupy user ids from FIRST_TRACKED upwards, and the offset is their id at the
  // radar. The user FIRST_TRACKED + 7 is trader 7.
  const id = userId - FIRST_TRACKED
  // For ordinary users the difference has no meaning, so the key is null instead of a trader id.
  // The card then receives an undefined trader.
  const key = isTracked(userId) ? String(id) : null
  const { load } = useLoad(key, () => Radar.trader(id), 'tracked trader')
  return <TraderStatsCard trader={answerOf(load)?.trader} />
}

/**
 * Gives the login, loading and ready views the same header, so the title stays in place while the
 * content below changes.
 */
function Frame({
  title,
  right,
  children,
}: {
  title: string
  right?: ReactNode
  children: ReactNode
}) {
  return (
    <Screen title={title} right={right}>
      {children}
    </Screen>
  )
}
