/*
 * Turns a perpetual market's statistics into six formatted figures for the shared grid, with '--'
 * for a missing price or leverage.
 */
import type { RadarPerpStats } from '../../api/social'
import { fmtCompactUsd, isLoss, marketPrice, signedPercent } from '../../format/figures'
import { tc } from '../../ui/tradePalette'
import { FigureGrid } from './FigureGrid'

/** How a perpetual market stands. */
export function PerpFigures({ stats }: { stats: RadarPerpStats }) {
  const { funding, openInterestUsd, maxLeverage, markPx, oraclePx, dayNtlVlm } = stats
  // Undefined passes through `&&`, and 0.0001 becomes 0.01 percent.
  const rate = signedPercent(funding && funding * 100, 4)
  const price = (value: number | undefined) =>
    value === undefined ? '--' : `$${marketPrice(value)}`
  // An unknown rate gets no colour, so the grid falls back to its text colour. Otherwise `isLoss`
  // judges the formatted text. A volume of 0 is passed on as undefined.
  return (
    <FigureGrid
      columns={3}
      figures={[
        {
          label: '资金费率',
          value: rate,
          color: rate === '--' ? undefined : isLoss(rate) ? tc.sell : tc.buy,
        },
        { label: '未平仓量', value: fmtCompactUsd(openInterestUsd) },
        { label: '最大杠杆', value: maxLeverage ? `${maxLeverage}x` : '--' },
        { label: '标记价格', value: price(markPx) },
        { label: '指数价格', value: price(oraclePx) },
        { label: '24h成交额', value: fmtCompactUsd(dayNtlVlm || undefined) },
      ]}
    />
  )
}
