import { useState } from 'react'
import { ActivityIndicator, View } from 'react-native'
import { Social, type SocialTrade } from '../../api/social'
import { useT } from '../../i18n/i18n'
import { useStack } from '../../navigation/useStack'
import { LoadNote, Note } from '../../ui/Note'
import { Segments } from '../../ui/segments'
import { Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { color } from '../../ui/theme'
import { useBusy } from '../../ui/useBusy'
import { useLoad } from '../../ui/useLoad'
import { TradeRow } from '../kit/TradeRow'
import { useLang } from '../kit/useLang'
import { useTokenLink } from '../kit/useTokenLink'

const FILTERS = { all: '全部', token: '代币', perp: '永续' }
type Filter = keyof typeof FILTERS

type Props = {
  handle: string
  /** The user keeps trades private; single ones may still have been told. */
  isPrivate?: boolean
}

export function TradesTab({ handle, isPrivate }: Props) {
  const t = useT()
  const [filter, setFilter] = useState<Filter>('all')
  const { load, retry, change } = useLoad(
    `${handle} ${filter}`,
    () => Social.profileTrades(handle, { filter }),
    'profile trades',
  )
  const { busy, run } = useBusy()

  async function loadMore(cursor: string) {
    try {
      const { list = [], nextCursor } = await Social.profileTrades(handle, { filter, cursor })
      change((now) => ({ list: [...(now.list ?? []), ...list], nextCursor }))
    } catch {
      // What is listed stays, and the button asks again.
    }
  }

  const { list = [], nextCursor } = load.status === 'ready' ? load.answer : {}
  return (
    <View style={{ gap: 6 }}>
      <Segments
        value={filter}
        onChange={setFilter}
        options={(Object.keys(FILTERS) as Filter[]).map((key) => ({ key, label: t(FILTERS[key]) }))}
      />
      {load.status !== 'ready' && <LoadNote load={load} onRetry={retry} />}
      {load.status === 'ready' && list.length === 0 && (
        <Note text={t(isPrivate ? '对方未公开成交' : '暂无成交')} />
      )}
      {list.map((trade) => (
        <Trade key={trade.id} trade={trade} />
      ))}
      {nextCursor && (
        <MoreButton busy={busy} onPress={() => void run(() => loadMore(nextCursor))} />
      )}
    </View>
  )
}

function Trade({ trade }: { trade: SocialTrade }) {
  const lang = useLang()
  const { push } = useStack()
  const { author, chain, contract } = trade
  const tokenKey = chain && contract ? `${chain}:${contract}` : null
  const onToken = useTokenLink()({ ...trade, tokenKey })
  return (
    <TradeRow
      trade={trade}
      lang={lang}
      onAuthor={() => push('Profile', { handle: author.handle })}
      onToken={onToken}
    />
  )
}

function MoreButton({ busy, onPress }: { busy: boolean; onPress: () => void }) {
  const t = useT()
  return (
    <Touch
      aria-label={t('加载更多')}
      disabled={busy}
      onPress={onPress}
      style={{ alignItems: 'center', paddingVertical: 12 }}
    >
      {busy ? (
        <ActivityIndicator size="small" color={color.primary} />
      ) : (
        <Text style={{ color: color.blueInk, fontWeight: '700' }}>{t('加载更多')}</Text>
      )}
    </Touch>
  )
}
