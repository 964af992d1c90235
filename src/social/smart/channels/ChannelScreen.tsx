import { useState } from 'react'
import { View } from 'react-native'
import { useSession } from '../../../account/session'
import { Radar } from '../../../api/social'
import { useT } from '../../../i18n/i18n'
import type { RouteParams } from '../../../navigation/routes'
import { SubHeader } from '../../../ui/headers'
import { Segments } from '../../../ui/segments'
import { S } from '../../../ui/theme'
import { useLoad } from '../../../ui/useLoad'
import { categoryLabel } from '../categories'
import { FollowButton } from '../FollowButton'
import { TraderList } from '../traders/TraderList'
import { useToggle } from '../useToggle'
import { SignalList } from './SignalList'

type Props = { route: { params?: RouteParams['Channel'] } }

/** What traders of one category do, and who they are. */
export function ChannelScreen({ route }: Props) {
  const t = useT()
  const category = route.params?.category || 'meme'
  const [tab, setTab] = useState<'signals' | 'traders'>('signals')
  return (
    <View style={S.screen}>
      <SubHeader
        title={t(...categoryLabel(category))}
        right={<Subscription category={category} />}
      />
      <View style={{ paddingHorizontal: 16, paddingVertical: 8 }}>
        <Segments
          value={tab}
          onChange={setTab}
          options={[
            { key: 'signals', label: t('信号') },
            { key: 'traders', label: t('榜单') },
          ]}
        />
      </View>
      {tab === 'signals' ? (
        <SignalList category={category} />
      ) : (
        <TraderList category={category} limit={60} showsCategory={false} />
      )}
    </View>
  )
}

/** Nothing until it is known whether the user has subscribed. */
function Subscription({ category }: { category: string }) {
  const t = useT()
  const userId = useSession(({ user }) => user?.id)
  const { load, change } = useLoad(
    `${category} ${userId}`,
    async () => {
      const { channels = [] } = await Radar.channels().catch(() => ({ channels: [] }))
      return channels.find((channel) => channel.category === category)?.following ?? false
    },
    'subscription',
  )
  const subscription = useToggle<string>(
    (_, on) => change(() => on),
    (channel, on) => (on ? Radar.followChannel : Radar.unfollowChannel)(channel),
  )
  if (load.status !== 'ready') return null
  return (
    <FollowButton
      on={load.answer}
      label={t(load.answer ? '已订阅' : '订阅')}
      busy={subscription.busyKey !== undefined}
      onPress={() => subscription.change(category, !load.answer)}
    />
  )
}
