import type { RadarSignal } from '../../api/social'
import { useStack } from '../../navigation/useStack'
import { tradeOf } from '../kit/describeTrade'
import { personOf } from '../kit/trackedTraders'
import { useTokenLink } from '../kit/useTokenLink'
import { PostTradeRow } from './PostTradeRow'

/** What a spot trade does to the trader's position, by the action of the signal. */
const SPOT_LABELS = new Map([
  ['first_buy', '首买'],
  ['buy', '加仓'],
  ['sell', '减仓'],
  ['clear', '清仓'],
])

/** A trade of a tracked trader, shown between the posts. */
export function SignalFeedRow({ signal }: { signal: RadarSignal }) {
  const { navigate } = useStack()
  const linkTo = useTokenLink()
  const { id, trader, category, action = '', blockTime } = signal
  const author = personOf(trader)

  function openTrader() {
    if (author.handle) navigate('Profile', { handle: author.handle })
    else if (trader) navigate('TraderDetail', { id: trader.id })
  }

  return (
    <PostTradeRow
      trade={tradeOf(signal)}
      label={SPOT_LABELS.get(action)}
      author={author}
      smartTag={trader?.label}
      time={blockTime}
      onOpen={() => navigate('SignalDetail', { id })}
      onAuthor={openTrader}
      onToken={linkTo({ ...signal, hint: category })}
    />
  )
}
