/*
 * Draws the top of a trader's page: avatar, name, a line about the trader, the follow and alert
 * buttons, the statistics and the heading for the signals below. The follow state lives with the
 * caller and changes through `showFollowing`, while the alert state comes from `useAlertBell`. The
 * statistics card decides for itself whether to appear, so there is no check for it here.
 */
import { StyleSheet, View } from 'react-native'
import type { RadarTrader } from '../../../api/social'
import { shortAddress } from '../../../format/shortAddress'
import { useT } from '../../../i18n/i18n'
import { Icon } from '../../../ui/Icon'
import { PersonAvatar } from '../../../ui/PersonAvatar'
import { Heading, OneLine } from '../../../ui/Text'
import { Touch } from '../../../ui/Touch'
import { color, disc, inRow, S } from '../../../ui/theme'
import { SmartTagPill } from '../../kit/marks'
import { personOf } from '../../kit/trackedTraders'
import { useAlertBell } from '../alerts/useAlertBell'
import { FollowTrader, useAboutTrader } from './FollowTrader'
import { TraderStatsCard } from './TraderStatsCard'

type Props = { trader: RadarTrader; showFollowing: (following: boolean) => void }

export function TraderHead({ trader, showFollowing }: Props) {
  const t = useT()
  // `true` puts the category in the line, next to the chain and the number of trades.
  const about = useAboutTrader(trader, true)
  const { id, socialDisplay, display, address = '' } = trader
  // `||` rather than `??` lets empty names fall through as well. A trader without either name
  // appears under the shortened address.
  const name = socialDisplay || display || shortAddress(address, 12)
  // The alert is tied to the trader's id, turned into a string; the name is passed along only as
  // its label. Two traders with the same name therefore keep separate target keys.
  const bell = useAlertBell({ kind: 'radar_signal', targetKey: String(id), label: name })
  // The bell is disabled while its change is under way, and `bell.on` sets its fill, icon colour
  // and spoken label together.
  return (
    <View style={styles.head}>
      <PersonAvatar person={personOf(trader)} size={64} />
      <View style={styles.nameLine}>
        <OneLine style={styles.name}>{name}</OneLine>
        {trader.label === 'kol' && <SmartTagPill tag="kol" />}
      </View>
      <OneLine style={S.hint}>{about}</OneLine>
      <View style={styles.actions}>
        <FollowTrader large trader={trader} show={showFollowing} />
        <Touch
          aria-label={t(bell.on ? '取消告警' : '加告警')}
          disabled={bell.busy}
          onPress={bell.toggle}
          style={[styles.bell, bell.on && { backgroundColor: color.primary }]}
        >
          <Icon name="bell" size={18} color={bell.on ? '#fff' : color.primary} />
        </Touch>
      </View>
      <TraderStatsCard trader={trader} />
      <Heading style={styles.section}>{t('近期信号')}</Heading>
    </View>
  )
}

const styles = StyleSheet.create({
  head: { alignItems: 'center', gap: 10, padding: 16, paddingBottom: 4 },
  nameLine: { ...inRow, gap: 6 },
  name: { flexShrink: 1, fontSize: 20, fontWeight: '700' },
  actions: { ...inRow, gap: 12, marginVertical: 6 },
  bell: { ...disc(40), borderWidth: 1, borderColor: color.primary },
  section: { ...S.heading, alignSelf: 'flex-start' },
})
