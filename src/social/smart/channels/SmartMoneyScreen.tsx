import { Pressable, ScrollView, StyleSheet, View } from 'react-native'
import { useSession } from '../../../account/session'
import { Radar, type RadarChannel } from '../../../api/social'
import { fmtT, useT } from '../../../i18n/i18n'
import { useStack } from '../../../navigation/useStack'
import { SubHeader } from '../../../ui/headers'
import { LoadNote } from '../../../ui/Note'
import { Text } from '../../../ui/Text'
import { S, theme } from '../../../ui/theme'
import { useLoad } from '../../../ui/useLoad'
import { categoryLabel } from '../categories'
import { FollowButton } from '../FollowButton'
import { useToggle } from '../useToggle'

/** Groups of well-known traders that a user can subscribe to. */
export function SmartMoneyScreen() {
  const t = useT()
  const userId = useSession(({ user }) => user?.id)
  const { load, retry, change } = useLoad(
    `${userId}`,
    async () => {
      const { channels = [] } = await Radar.channels()
      return channels.filter(({ category }) => category !== 'stock')
    },
    'channels',
  )
  const subscription = useToggle<string>(
    (category, following) =>
      change((channels) =>
        channels.map((one) => (one.category === category ? { ...one, following } : one)),
      ),
    (category, on) => (on ? Radar.followChannel : Radar.unfollowChannel)(category),
  )

  return (
    <View style={S.screen}>
      <SubHeader title={t('聪明钱频道')} />
      {load.status === 'ready' ? (
        <ScrollView contentContainerStyle={{ padding: 16 }}>
          <Text style={styles.intro}>{t('订阅分类频道,该类聪明钱有新动作即推送提醒')}</Text>
          {load.answer.map((channel) => (
            <ChannelCard
              key={channel.category}
              channel={channel}
              busy={subscription.busyKey === channel.category}
              onSubscribe={() => subscription.change(channel.category, !channel.following)}
            />
          ))}
        </ScrollView>
      ) : (
        <LoadNote load={load} onRetry={retry} />
      )}
    </View>
  )
}

type CardProps = { channel: RadarChannel; busy: boolean; onSubscribe: () => void }

function ChannelCard({ channel, busy, onSubscribe }: CardProps) {
  const t = useT()
  const { navigate } = useStack()
  const { category, active = 0, events24h = 0, following = false } = channel
  return (
    <Pressable onPress={() => navigate('Channel', { category })} style={[S.card, styles.card]}>
      <View style={{ flex: 1 }}>
        <Text numberOfLines={1} style={styles.title}>
          {t(...categoryLabel(category))}
        </Text>
        <Text style={styles.about}>
          {fmtT(t('活跃 {active} · 24h 信号 {signals}'), { active, signals: events24h })}
        </Text>
      </View>
      <FollowButton
        on={following}
        label={t(following ? '已订阅' : '订阅')}
        busy={busy}
        onPress={onSubscribe}
      />
    </Pressable>
  )
}

const styles = StyleSheet.create({
  intro: { marginBottom: 14, fontSize: 13, lineHeight: 19, color: theme.color.muted },
  card: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  title: { fontSize: 16, fontWeight: '700', color: theme.color.text },
  about: { marginTop: 3, fontSize: 12, color: theme.color.muted },
})
