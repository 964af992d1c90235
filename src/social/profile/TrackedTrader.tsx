import { Radar } from '../../api/social'
import { tokenDetailTarget } from '../../chains/tokenKeys'
import { answerOf, useLoad } from '../../ui/useLoad'
import { useStack } from '../kit/useStack'
import { isBinanceStats } from '../smart/stats/isBinanceStats'
import { TraderStatsCard } from '../smart/stats/TraderStatsCard'

/** From here on, user ids stand for traders whom the service tracks. */
const FIRST_TRACKED = 5_000_000_000
export const isTracked = (userId: number) => userId >= FIRST_TRACKED

/** How such a trader did lately; nothing for everybody else. */
export function TrackedTrader({ userId }: { userId: number }) {
  const { navigate } = useStack()
  const traderId = userId - FIRST_TRACKED
  const question = traderId >= 0 ? String(traderId) : null
  const { load } = useLoad(question, () => Radar.trader(traderId))
  const { stats, chain, category } = answerOf(load)?.trader ?? {}
  if (!isBinanceStats(stats)) return null

  const openToken = (tokenKey?: string, symbol?: string) => {
    const token = tokenDetailTarget(tokenKey, symbol, { chain, hint: category })
    if (token) navigate('TokenDetail', token)
  }
  return <TraderStatsCard stats={stats} onToken={openToken} />
}
