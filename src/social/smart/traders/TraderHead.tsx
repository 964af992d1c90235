import { Pressable, StyleSheet, View } from 'react-native'
import type { RadarTrader } from '../../../api/social'
import { shortAddress } from '../../../format/shortAddress'
import { useT } from '../../../i18n/i18n'
import { Icon } from '../../../ui/Icon'
import { PersonAvatar } from '../../../ui/PersonAvatar'
import { Text } from '../../../ui/Text'
import { S, theme } from '../../../ui/theme'
import { SmartTagPill } from '../../kit/SmartTagPill'
import { personOf } from '../../kit/trackedTraders'
import { useAlertBell } from '../alerts/useAlertBell'
import { FollowTrader, useAboutTrader } from './FollowTrader'
import { TraderStatsCard } from './TraderStatsCard'

type Props = { trader: RadarTrader; showFollowing: (following: boolean) => void }

export function TraderHead({ trader, showFollowing }: Props) {
  const t = useT()
  const about = useAboutTrader(trader, true)
  const { id, socialDisplay, display, address = '' } = trader
  const name = socialDisplay || display || shortAddress(address, 12)
  const bell = useAlertBell({ kind: 'radar_signal', targetKey: String(id), label: name })
  return (
    <View style={styles.head}>
      <PersonAvatar person={personOf(trader)} size={64} />
      <View style={styles.nameLine}>
        <Text numberOfLines={1} style={styles.name}>
          {name}
        </Text>
        {trader.label === 'kol' && <SmartTagPill tag="kol" />}
      </View>
      <Text numberOfLines={1} style={styles.about}>
        {about}
      </Text>
      <View style={styles.actions}>
        <FollowTrader large trader={trader} show={showFollowing} />
        <Pressable
          role="button"
          aria-label={t(bell.on ? '取消告警' : '加告警')}
          disabled={bell.busy}
          onPress={bell.toggle}
          style={[styles.bell, bell.on && { backgroundColor: theme.color.primary }]}
        >
          <Icon name="bell" size={18} color={bell.on ? '#fff' : theme.color.primary} />
        </Pressable>
      </View>
      <TraderStatsCard trader={trader} />
      <Text role="heading" style={styles.section}>
        {t('近期信号')}
      </Text>
    </View>
  )
}

const styles = StyleSheet.create({
  head: { alignItems: 'center', gap: 10, padding: 16, paddingBottom: 4 },
  nameLine: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  name: { flexShrink: 1, fontSize: 20, fontWeight: '700' },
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
