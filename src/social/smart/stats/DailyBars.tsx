/*
 * Draws daily profits and losses as bars on both sides of a middle line, scaled to the largest
 * amount of either sign.
 */
import { View } from 'react-native'
import type { TraderStats } from '../../../api/social'
import { theme } from '../../../ui/theme'

/**
 * A full bar is 34 of these 36, so 2 stay free at each edge.
 */
const HALF = 36
const TALLEST = 34
const LOWEST = 2

type Props = { days: NonNullable<TraderStats['dailyPnl']> }

/** Gains stand on a line, losses hang from it. A single day says nothing. */
export function DailyBars({ days }: Props) {
  // Days without a figure are left out, not drawn as 0.
  const known = days.flatMap(({ dt, pnl }) => (pnl == null ? [] : { dt, pnl }))
  if (known.length < 2) return null
  // At least 1, so days of 0 don't divide by 0.
  const largest = Math.max(1, ...known.map(({ pnl }) => Math.abs(pnl)))

  return (
    <View style={{ flexDirection: 'row', gap: 2 }}>
      {known.map(({ dt, pnl }) => {
        const isLoss = pnl < 0
        // If the largest is 200, a loss of 50 is 8.5 high; a gain of 2 comes to 0.34 and is raised
        // to 2.
        const height = Math.max(LOWEST, (Math.abs(pnl) / largest) * TALLEST)
        return (
          <View key={dt} style={{ flex: 1, height: 2 * HALF }}>
            <View
              style={{
                position: 'absolute',
                start: 0,
                end: 0,
                [isLoss ? 'top' : 'bottom']: HALF,
                height,
                borderRadius: 1,
                backgroundColor: isLoss ? theme.color.red : theme.color.green,
              }}
            />
          </View>
        )
      })}
    </View>
  )
}
