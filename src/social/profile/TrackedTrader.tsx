/*
 * Loads the statistics of a tracked trader, shows them as a card and opens a token's detail screen
 * from it.
 */
import { Radar } from '../../api/social'
import { tokenDetailTarget } from '../../chains/tokenKeys'
import { useStack } from '../../navigation/useStack'
import { answerOf, useLoad } from '../../ui/useLoad'
import { FIRST_TRACKED, isTracked } from '../kit/trackedTraders'
import { isBinanceStats } from '../smart/stats/isBinanceStats'
import { TraderStatsCard } from '../smart/stats/TraderStatsCard'

/** How such a trader did lately; nothing for everybody else. */
export function TrackedTrader({ userId }: { userId: number }) {
  const { navigate } = useStack()
  // The trader's own number is the distance from `FIRST_TRACKED`. It means nothing for other
  // users, so their question is null.
  const traderId = userId - FIRST_TRACKED
  const question = isTracked(userId) ? String(traderId) : null
  const { load } = useLoad(question, () => Radar.trader(traderId), 'tracked trader')
  const { stats, chain, category } = answerOf(load)?.trader ?? {}
  // No answer yet, a failed load and statistics of another kind all end here.
  if (!isBinanceStats(stats)) return null

  const openToken = (tokenKey?: string, symbol?: string) => {
    const token = tokenDetailTarget(tokenKey, symbol, { chain, hint: category })
    // A token that can't be resolved to a target ignores the tap.
    if (token) navigate('TokenDetail', token)
  }
  return <TraderStatsCard stats={stats} onToken={openToken} />
}
