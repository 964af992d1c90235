/*
 * Shows a profit leaderboard as a list, topped by the caller's header, a period switch and a link
 * to the full leaderboard. The chosen period is local state that feeds useLeaders, whose load
 * supplies both the rows and the empty state, and whose retry serves the error button and
 * pull-to-refresh. Pressing a row opens that user's profile by handle.
 */
import { useNavigation } from '@react-navigation/native'
import { type ReactElement, useState } from 'react'
import { View } from 'react-native'
import type { LeaderboardWindow } from '../../api/social'
import { formatSignedDollars } from '../../format/figures'
import { useT } from '../../i18n/i18n'
import { LoadState } from '../../ui/EmptyState'
import { LinkButton } from '../../ui/LinkButton'
import { List } from '../../ui/List'
import { PullToRefresh } from '../../ui/PullToRefresh'
import { Segments } from '../../ui/segments'
import { answerOf } from '../../ui/useLoad'
import { LeaderRowCard, useLeaders } from '../smart/leaderboard/LeaderRowCard'

/**
 * The labels go through t() at render time, so this table can live outside the component.
 */
const WINDOWS: readonly { key: LeaderboardWindow; label: string }[] = [
  { key: '24h', label: '24H' },
  { key: '7d', label: '7天' },
  { key: '30d', label: '30天' },
  { key: 'all', label: '全部' },
]

/** Lists the users with the highest profits in a period. */
export function TopEarners({ header }: { header: ReactElement }) {
  const t = useT()
  const { navigate } = useNavigation()
  const [span, setSpan] = useState<LeaderboardWindow>('7d')
  // The same load is read twice: without an answer the list gets an empty array, and the empty
  // component then uses the load to tell what is going on.
  const { load, retry } = useLeaders('pnl', span)
  // Rows are keyed by position, so after a change of period a row is reused for whoever now holds
  // that rank. A missing metric is shown as zero.
  return (
    <List
      data={answerOf(load) ?? []}
      keyExtractor={(_, index) => `lb-${index}`}
      renderItem={({ item }) => (
        <LeaderRowCard
          row={item}
          figure={formatSignedDollars(item.metric ?? 0)}
          onPress={() => navigate('Profile', { handle: item.handle })}
        />
      )}
      ListHeaderComponent={
        <>
          {header}
          <View style={{ paddingHorizontal: 16, paddingBottom: 12 }}>
            <Segments
              value={span}
              onChange={setSpan}
              options={WINDOWS.map(({ key, label }) => ({ key, label: t(label) }))}
            />
            <View style={{ alignSelf: 'flex-end', marginTop: 12 }}>
              <LinkButton small label={t('收益榜')} onPress={() => navigate('Leaderboard')} />
            </View>
          </View>
        </>
      }
      ListEmptyComponent={
        <LoadState load={load} empty={t('还没有收益榜数据')} onRetry={() => void retry()} />
      }
      refreshControl={<PullToRefresh reload={retry} />}
    />
  )
}
