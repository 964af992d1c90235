/*
 * Lists a user's trades, narrowed by a filter and extended page by page. The first page comes from
 * `useLoad`, and `loadMore` adds later ones to that same answer, so the list on screen has a
 * single source. Each row then works out its own links and whether it can be shared.
 */
import { useState } from 'react'
import { View } from 'react-native'
import { useSession } from '../../account/session'
import { Social, type SocialTrade } from '../../api/social'
import { useT } from '../../i18n/i18n'
import { useStack } from '../../navigation/useStack'
import { LoadState } from '../../ui/EmptyState'
import { IconButton } from '../../ui/IconButton'
import { LinkButton } from '../../ui/LinkButton'
import { Segments } from '../../ui/segments'
import { useBusy } from '../../ui/useBusy'
import { useLoad } from '../../ui/useLoad'
import { ShareCardModal } from '../kit/ShareCardModal'
import { TradeRow } from '../kit/TradeRow'
import { useLang } from '../kit/useLang'
import { useTokenLink } from '../kit/useTokenLink'

/**
 * The keys are sent to the server as the filter and also set the order of the segments.
 */
const FILTERS = { all: '全部', token: '代币', perp: '永续' }
type Filter = keyof typeof FILTERS

type Props = {
  handle: string
  /** The user's trades are private, but they may have shared some of them. */
  isPrivate?: boolean
}

export function TradesTab({ handle, isPrivate }: Props) {
  const t = useT()
  const [filter, setFilter] = useState<Filter>('all')
  // The filter is part of the key, so choosing another one asks for a new first page, without a
  // cursor.
  const { load, retry, change } = useLoad(
    `${handle} ${filter}`,
    () => Social.profileTrades(handle, { filter }),
    'profile trades',
  )
  const { busy, run } = useBusy()

  async function loadMore(cursor: string) {
    try {
      const { list = [], nextCursor } = await Social.profileTrades(handle, { filter, cursor })
      // Appends to the list as it is when the page arrives. The new cursor replaces the old one
      // even if it is missing: after the last page it is undefined, and the button disappears. If
      // the request throws, this line is skipped and the old cursor remains for the next tap.
      change((current) => ({ list: [...(current.list ?? []), ...list], nextCursor }))
    } catch {
      // Keep the loaded trades and show a retry button.
    }
  }

  const { list = [], nextCursor } = load.status === 'ready' ? load.answer : {}
  // `isPrivate` changes nothing but the text for an empty list; trades that do arrive are shown as
  // usual.
  return (
    <View style={{ gap: 6 }}>
      <Segments
        value={filter}
        onChange={setFilter}
        options={(Object.keys(FILTERS) as Filter[]).map((key) => ({ key, label: t(FILTERS[key]) }))}
      />
      {list.length === 0 && (
        <LoadState
          load={load}
          empty={t(isPrivate ? '对方未公开成交' : '暂无成交')}
          onRetry={retry}
        />
      )}
      {list.map((trade) => (
        <Trade key={trade.id} trade={trade} />
      ))}
      {nextCursor && (
        <LinkButton
          label={t('加载更多')}
          disabled={busy}
          onPress={() => void run(() => loadMore(nextCursor))}
        />
      )}
    </View>
  )
}

/**
 * A component of its own because it calls hooks, which can't run inside the `map` above.
 */
function Trade({ trade }: { trade: SocialTrade }) {
  const t = useT()
  const lang = useLang()
  // Without a signed-in user the id is undefined, so no trade counts as one's own.
  const isOwn = useSession(({ user }) => user?.id === trade.author.userId)
  const { push } = useStack()
  const { author, chain, contract } = trade
  // Needs both parts, joined as "chain:contract"; if either is missing the key is null.
  const tokenKey = chain && contract ? `${chain}:${contract}` : null
  const onToken = useTokenLink()({ ...trade, tokenKey })
  // The share button needs one's own trade with a realized result; without `realizedPnlUsd` there
  // is none.
  return (
    <TradeRow
      trade={trade}
      lang={lang}
      onAuthor={() => push('Profile', { handle: author.handle })}
      onToken={onToken}
    >
      {isOwn && !!trade.realizedPnlUsd && (
        <ShareCardModal
          user={author}
          trade={trade}
          button={(open) => <IconButton size={18} icon="share" label={t('分享')} onPress={open} />}
        />
      )}
    </TradeRow>
  )
}
