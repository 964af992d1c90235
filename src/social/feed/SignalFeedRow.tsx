import { useNavigation } from '@react-navigation/native'
import type { RadarSignal } from '../../api/social'
import { tokenDetailTarget } from '../../chains/tokenKeys'
import type { LangCode } from '../../i18n/i18n'
import { personOf } from '../kit/trackedTraders'
import { PostTradeRow } from './PostTradeRow'

type Props = { signal: RadarSignal; lang: LangCode }

/** What a tracked trader did, between the posts of users. */
export function SignalFeedRow({ signal, lang }: Props) {
  const { navigate } = useNavigation()
  const { id, trader, symbol, tokenKey, chain, category, sizeUsd, pnlUsd, blockTime } = signal
  const author = personOf(trader)
  const token = tokenDetailTarget(tokenKey, symbol, { chain, hint: category })

  function openTrader() {
    if (author.handle) navigate('Profile', { handle: author.handle })
    else if (trader) navigate('TraderDetail', { id: trader.id })
  }

  return (
    <PostTradeRow
      post={{
        ...signal,
        kind: 'trade',
        author,
        usdValue: sizeUsd,
        realizedPnlUsd: pnlUsd,
        createdAt: blockTime,
      }}
      smartTag={trader?.label}
      lang={lang}
      onOpen={() => navigate('SignalDetail', { id })}
      onAuthor={openTrader}
      onToken={token ? () => navigate('TokenDetail', token) : undefined}
    />
  )
}
