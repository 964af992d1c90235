import { useNavigation } from '@react-navigation/native'
import { type ReactElement, useCallback, useEffect, useRef, useState } from 'react'
import { View } from 'react-native'
import { type LeaderboardRow, type LeaderboardWindow, Social } from '../../api/social'
import { signedDollars } from '../../format/figures'
import { useT } from '../../i18n/i18n'
import { RefreshControl } from '../../platform/RefreshControl'
import { LinkButton } from '../../ui/LinkButton'
import { List } from '../../ui/List'
import { FailedNote, Note } from '../../ui/Note'
import { Spinner } from '../../ui/ScreenFrame'
import { Segments } from '../../ui/segments'
import { LeaderRowCard } from '../smart/leaderboard/LeaderRowCard'

const WINDOWS: readonly { key: LeaderboardWindow; label: string }[] = [
  { key: '24h', label: '24H' },
  { key: '7d', label: '7天' },
  { key: '30d', label: '30天' },
  { key: 'all', label: '全部' },
]

/** The users who earned most in a span of time. */
export function TopEarners({ header }: { header: ReactElement }) {
  const t = useT()
  const { navigate } = useNavigation()
  const [span, setSpan] = useState<LeaderboardWindow>('7d')
  const [rows, setRows] = useState<LeaderboardRow[]>([])
  const [status, setStatus] = useState<'loading' | 'ready' | 'failed'>('loading')
  const asked = useRef<LeaderboardWindow>(span)

  const load = useCallback(async (window: LeaderboardWindow) => {
    asked.current = window
    setStatus('loading')
    try {
      const { list = [] } = await Social.leaderboard({ kind: 'pnl', window, limit: 50 })
      // The user may have chosen another span meanwhile.
      if (asked.current !== window) return
      setRows(list)
      setStatus('ready')
    } catch {
      if (asked.current !== window) return
      setRows([])
      setStatus('failed')
    }
  }, [])

  useEffect(() => void load(span), [load, span])

  return (
    <List
      data={rows}
      keyExtractor={(_, index) => `lb-${index}`}
      renderItem={({ item }) => (
        <LeaderRowCard
          row={item}
          figure={signedDollars(item.metric ?? 0)}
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
        status === 'loading' ? (
          <Spinner style={{ paddingVertical: 64 }} />
        ) : status === 'failed' ? (
          <FailedNote onRetry={() => void load(span)} />
        ) : (
          <Note text={t('还没有收益榜数据')} />
        )
      }
      refreshControl={
        <RefreshControl
          refreshing={status === 'loading' && rows.length > 0}
          onRefresh={() => void load(span)}
        />
      }
    />
  )
}
