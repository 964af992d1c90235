import { Pressable, StyleSheet, View } from 'react-native'
import type { RadarTrader } from '../../../api/social'
import { tokenDetailTarget } from '../../../chains/tokenKeys'
import { useT } from '../../../i18n/i18n'
import { useStack } from '../../../navigation/useStack'
import { Icon } from '../../../ui/Icon'
import { PersonAvatar } from '../../../ui/PersonAvatar'
import { Text } from '../../../ui/Text'
import { S, theme } from '../../../ui/theme'
import { SmartTagPill } from '../../kit/SmartTagPill'
import { personOf } from '../../kit/trackedTraders'
import { useAlertBell } from '../alerts/useAlertBell'
import { FollowButton } from '../FollowButton'
import { isBinanceStats } from '../stats/isBinanceStats'
import { TraderStatsCard } from '../stats/TraderStatsCard'
import { fullNameOf } from '../traderNames'
import { useAboutTrader } from './useAboutTrader'

type Props = { trader: RadarTrader; followBusy: boolean; onFollow: () => void }

export function TraderHead({ trader, followBusy, onFollow }: Props) {
  const t = useT()
  const { navigate } = useStack()
  const about = useAboutTrader(trader, true)
  const { following = false, label, stats, chain, category } = trader

  function openToken(tokenKey?: string, symbol?: string) {
    const token = tokenDetailTarget(tokenKey, symbol, { chain, hint: category })
    if (token) navigate('TokenDetail', token)
  }

  return (
    <View style={styles.head}>
      <PersonAvatar person={personOf(trader)} size={64} />
      <View style={styles.nameLine}>
        <Text numberOfLines={1} style={styles.name}>
          {fullNameOf(trader)}
        </Text>
        {label === 'kol' && <SmartTagPill tag="kol" />}
      </View>
      <Text numberOfLines={1} style={styles.about}>
        {about}
      </Text>
      <View style={styles.actions}>
        <FollowButton
          large
          withIcon
          on={following}
          label={t(following ? '已关注' : '加关注')}
          busy={followBusy}
          onPress={onFollow}
        />
        <Bell trader={trader} />
      </View>
      {isBinanceStats(stats) && <TraderStatsCard stats={stats} onToken={openToken} />}
      <Text role="heading" style={styles.section}>
        {t('近期信号')}
      </Text>
    </View>
  )
}

function Bell({ trader }: { trader: RadarTrader }) {
  const t = useT()
  const { on, busy, toggle } = useAlertBell({
    kind: 'radar_signal',
    targetKey: String(trader.id),
    label: fullNameOf(trader),
  })
  return (
    <Pressable
      role="button"
      aria-label={t(on ? '取消告警' : '加告警')}
      disabled={busy}
      onPress={toggle}
      style={[styles.bell, on && { backgroundColor: theme.color.primary }]}
    >
      <Icon name="bell" size={18} color={on ? '#fff' : theme.color.primary} />
    </Pressable>
  )
}

const styles = StyleSheet.create({
  head: { alignItems: 'center', gap: 10, padding: 16, paddingBottom: 4 },
  nameLine: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  name: { flexShrink: 1, fontSize: 20, fontWeight: '700', color: theme.color.text },
  about: { fontSize: 13, color: theme.color.muted },
  actions: { flexDirection: 'row', alignItems: 'center', gap: 12, marginVertical: 6 },
  bell: {
    width: 40,
    height: 40,
    borderRadius: 20,
    borderWidth: 1,
    borderColor: theme.color.primary,
    alignItems: 'center',
    justifyContent: 'center',
  },
  section: { ...S.heading, alignSelf: 'flex-start' },
})
