/*
 * Switches one card between holdings and trades, starting with holdings. The same card serves the
 * user's own profile and those of others: `isOwn` picks the component for the holdings and decides
 * whether the privacy note can appear.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { Tabs } from '../../ui/segments'
import { Text } from '../../ui/Text'
import { color, S } from '../../ui/theme'
import { OwnPositions, PublishedHoldings } from './HoldingsTab'
import { TradesTab } from './TradesTab'
import type { ShownProfile } from './useProfile'

/**
 * The keys give both the `Tab` type and the order of the tabs; the texts go through `t` at render.
 */
const TABS = { holdings: '持仓', trades: '成交' }
type Tab = keyof typeof TABS

/** The tabs with the holdings and trades of a profile. */
export function TabCard({ isOwn, profile, pnl, stats }: ShownProfile & { isOwn?: boolean }) {
  const t = useT()
  const [tab, setTab] = useState<Tab>('holdings')
  // Missing privacy settings count as not published. On other profiles `isOwn` is unset, so the
  // note stays away.
  const isUnseen = isOwn && (profile.privacy?.holdings ?? 'none') === 'none'

  // The trades tab is marked private only for other users with masked holdings, never for the
  // owner.
  return (
    <View style={S.card}>
      <View style={styles.tabs}>
        <Tabs
          value={tab}
          onChange={setTab}
          options={(Object.keys(TABS) as Tab[]).map((key) => ({ key, label: t(TABS[key]) }))}
        />
      </View>
      {isUnseen && (
        <Text style={styles.note}>
          {t('除了你写过动态的成交,仅自己可见。可在编辑资料中公开持仓和成交。')}
        </Text>
      )}
      {tab === 'trades' ? (
        <TradesTab handle={profile.handle} isPrivate={!isOwn && stats?.holdingsMasked} />
      ) : isOwn ? (
        <OwnPositions pnl={pnl} />
      ) : (
        <PublishedHoldings stats={stats} />
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  tabs: { marginTop: -6, marginBottom: 12 },
  note: { marginBottom: 10, fontSize: 12, lineHeight: 17, color: color.muted },
})
