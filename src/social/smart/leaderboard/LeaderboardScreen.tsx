import { useState } from 'react'
import { View } from 'react-native'
import {
  type LeaderboardKind,
  type LeaderboardRow,
  type LeaderboardWindow,
  Social,
} from '../../../api/social'
import { tokenDetailTarget } from '../../../chains/tokenKeys'
import { signedUsd, usd } from '../../../format/figures'
import { useT } from '../../../i18n/i18n'
import { useStack } from '../../../navigation/useStack'
import { SubHeader } from '../../../ui/headers'
import { List } from '../../../ui/List'
import { LoadNote, Note } from '../../../ui/Note'
import { Segmented, Segments } from '../../../ui/segments'
import { S } from '../../../ui/theme'
import { useLoad } from '../../../ui/useLoad'
import { useLang } from '../../kit/useLang'
import { BestTradeCarousel } from './BestTradeCarousel'
import { LeaderRowCard } from './LeaderRowCard'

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

/** Users by what they earned, how much they traded, or their one best trade. */
export function LeaderboardScreen() {
  const t = useT()
  const [kind, setKind] = useState<LeaderboardKind>('pnl')
  const [window, setWindow] = useState<LeaderboardWindow>('7d')
  const translated = <Key extends string>(options: readonly { key: Key; label: string }[]) =>
    options.map(({ key, label }) => ({ key, label: t(label) }))

  return (
    <View style={S.screen}>
      <SubHeader title={t('收益榜')} />
      <View style={{ gap: 10, paddingHorizontal: 16, paddingVertical: 8 }}>
        <Segments value={kind} onChange={setKind} options={translated(KINDS)} />
        <Segmented height={38} value={window} onChange={setWindow} options={translated(WINDOWS)} />
      </View>
      <Board kind={kind} window={window} />
    </View>
  )
}

function Board({ kind, window }: { kind: LeaderboardKind; window: LeaderboardWindow }) {
  const t = useT()
  const lang = useLang()
  const { navigate } = useStack()
  const { load, retry } = useLoad(
    `${kind} ${window}`,
    async () => {
      const { list = [] } = await Social.leaderboard({ kind, window, limit: 50 })
      return list
    },
    'leaderboard',
  )
  if (load.status !== 'ready') return <LoadNote load={load} onRetry={retry} />

  const openProfile = ({ handle }: LeaderboardRow) => navigate('Profile', { handle })
  const tokenOf = ({ tokenKey, symbol, chain }: LeaderboardRow) =>
    kind === 'best' && symbol ? tokenDetailTarget(tokenKey, symbol, { chain }) : null
  function openToken(row: LeaderboardRow) {
    const token = tokenOf(row)
    if (token) navigate('TokenDetail', token)
  }

  return (
    <List
      data={load.answer}
      keyExtractor={(_, index) => `rank-${index}`}
      renderItem={({ item }) => (
        <LeaderRowCard
          row={item}
          figure={kind === 'volume' ? usd(item.metric) : signedUsd(item.metric)}
          onPress={() => openProfile(item)}
          onToken={tokenOf(item) ? () => openToken(item) : undefined}
        />
      )}
      ListHeaderComponent={
        kind === 'best' ? (
          <BestTradeCarousel
            rows={load.answer.slice(0, 10)}
            lang={lang}
            onRow={openProfile}
            onToken={openToken}
          />
        ) : null
      }
      ListEmptyComponent={<Note icon="trophy" text={t('榜单暂无数据')} />}
    />
  )
}
