/*
 * Shows a ranking for a chosen kind and time window. LeaderboardScreen holds the two choices, and
 * Board loads and lists the rows for them, so the switches stay in place while a board loads or
 * fails. On the best-trade board the leading rows appear twice: as cards in the carousel and again
 * in the list below it.
 */
import { useState } from 'react'
import { View } from 'react-native'
import type { LeaderboardKind, LeaderboardRow, LeaderboardWindow } from '../../../api/social'
import { signedUsd, usd } from '../../../format/figures'
import { useT } from '../../../i18n/i18n'
import { useStack } from '../../../navigation/useStack'
import { EmptyState, LoadState } from '../../../ui/EmptyState'
import { Screen } from '../../../ui/headers'
import { List } from '../../../ui/List'
import { Segmented, Segments } from '../../../ui/segments'
import { useTokenLink } from '../../kit/useTokenLink'
import { BestTradeCarousel } from './BestTradeCarousel'
import { LeaderRowCard, useLeaders } from './LeaderRowCard'

/**
 * The labels are source texts. They are translated during rendering, since t comes from a hook.
 */
const KINDS: readonly { key: LeaderboardKind; label: string }[] = [
  { key: 'pnl', label: '盈亏' },
  { key: 'volume', label: '交易量' },
  { key: 'best', label: '最佳交易' },
]
const WINDOWS: readonly { key: LeaderboardWindow; label: string }[] = [
  { key: '24h', label: '24H' },
  { key: '7d', label: '7D' },
  { key: '30d', label: '30D' },
  { key: 'all', label: '全部' },
]

/** Ranks users by profit, volume or best trade. */
export function LeaderboardScreen() {
  const t = useT()
  const [kind, setKind] = useState<LeaderboardKind>('pnl')
  // Hides the global window within this component.
  const [window, setWindow] = useState<LeaderboardWindow>('7d')
  // Being generic over the key, it keeps the exact key type, so setKind and setWindow accept the
  // chosen option without a cast.
  const translated = <Key extends string>(options: readonly { key: Key; label: string }[]) =>
    options.map(({ key, label }) => ({ key, label: t(label) }))

  return (
    <Screen title={t('收益榜')}>
      <View style={{ gap: 10, paddingHorizontal: 16, paddingVertical: 8 }}>
        <Segments value={kind} onChange={setKind} options={translated(KINDS)} />
        <Segmented height={38} value={window} onChange={setWindow} options={translated(WINDOWS)} />
      </View>
      <Board kind={kind} window={window} />
    </Screen>
  )
}

function Board({ kind, window }: { kind: LeaderboardKind; window: LeaderboardWindow }) {
  const t = useT()
  const { navigate } = useStack()
  const linkTo = useTokenLink()
  const { load, retry } = useLeaders(kind, window)
  // The answer is there to read only once the load is ready, so this check comes before the list.
  if (load.status !== 'ready') return <LoadState load={load} onRetry={retry} />

  // Only this board links tokens, and only in rows that name a symbol. Volume is printed without a
  // sign, the other two kinds with one.
  const isBest = kind === 'best'
  const openProfile = ({ handle }: LeaderboardRow) => navigate('Profile', { handle })
  // Rows are keyed by position. The carousel takes up to 10 of the loaded rows: with 50 it shows
  // 10, with 4 it shows 4, and with none it draws nothing and the empty text appears.
  return (
    <List
      data={load.answer}
      keyExtractor={(_, index) => `rank-${index}`}
      renderItem={({ item }) => (
        <LeaderRowCard
          row={item}
          figure={kind === 'volume' ? usd(item.metric) : signedUsd(item.metric)}
          onPress={() => openProfile(item)}
          onToken={isBest && item.symbol ? linkTo(item) : undefined}
        />
      )}
      ListHeaderComponent={
        isBest ? (
          <BestTradeCarousel
            rows={load.answer.slice(0, 10)}
            onRow={openProfile}
            tokenLink={linkTo}
          />
        ) : null
      }
      ListEmptyComponent={<EmptyState icon="trophy" text={t('榜单暂无数据')} />}
    />
  )
}
