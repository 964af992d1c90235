import type { RadarSignal } from '../../api/social'
import { useStack } from '../../navigation/useStack'
import { tradeOf } from '../kit/describeTrade'
import { personOf } from '../kit/trackedTraders'
import { useTokenLink } from '../kit/useTokenLink'
import { PostTradeRow } from './PostTradeRow'

/** A trade of a tracked trader, shown between the posts. */
export function SignalFeedRow({ signal }: { signal: RadarSignal }) {
  const { navigate } = useStack()
  const linkTo = useTokenLink()
  const { id, trader, category, blockTime } = signal
  const author = personOf(trader)

  function openTrader() {
    if (author.handle) navigate('Profile', { handle: author.handle })
    else if (trader) navigate('TraderDetail', { id: trader.id })
  }

  return (
    <PostTradeRow
      trade={tradeOf(signal)}
      author={author}
      smartTag={trader?.label}
      time={blockTime}
      onOpen={() => navigate('SignalDetail', { id })}
      onAuthor={openTrader}
      onToken={linkTo({ ...signal, hint: category })}
    />
  )
}
