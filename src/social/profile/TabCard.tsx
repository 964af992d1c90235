import { useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { Text } from '../../ui/Text'
import { type Palette, S, useThemedStyles } from '../../ui/theme'
import { OwnPositions, PublishedHoldings } from './HoldingsTab'
import { TradesTab } from './TradesTab'
import type { ShownProfile } from './useProfile'

const TABS = { holdings: '持仓', trades: '成交' }
type Tab = keyof typeof TABS

/** The holdings and trades of a profile. */
export function TabCard({ isOwn, profile, pnl, stats }: ShownProfile & { isOwn?: boolean }) {
  const t = useT()
  const styles = useThemedStyles(makeStyles)
  const [tab, setTab] = useState<Tab>('holdings')
  const isUnseen = isOwn && (profile.privacy?.holdings ?? 'none') === 'none'

  return (
    <View style={S.card}>
      <View role="tablist" style={styles.tabs}>
        {(Object.keys(TABS) as Tab[]).map((key) => (
          <Pressable
            key={key}
            role="tab"
            aria-selected={key === tab}
            onPress={() => setTab(key)}
            style={[styles.tab, key === tab && styles.chosen]}
          >
            <Text style={[styles.label, key === tab && styles.chosenLabel]}>{t(TABS[key])}</Text>
          </Pressable>
        ))}
      </View>
      {isUnseen && (
        <Text style={styles.note}>{t('仅自己可见。可在编辑资料中公开持仓和成交。')}</Text>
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

const makeStyles = (color: Palette) =>
  StyleSheet.create({
    tabs: { flexDirection: 'row', gap: 24, marginBottom: 12 },
    tab: { paddingVertical: 6, borderBottomWidth: 2, borderBottomColor: 'transparent' },
    chosen: { borderBottomColor: color.primary },
    label: { fontSize: 15, fontWeight: '700', color: color.muted },
    chosenLabel: { color: color.text },
    note: { marginBottom: 10, fontSize: 12, lineHeight: 17, color: color.muted },
  })
