import type { RadarPerpStats } from '../../api/social'
import { fmtCompactUsd, fmtPrice } from '../../dapp/figures'
import { useTradeColors } from '../../ui/tradePalette'
import { FigureGrid } from './FigureGrid'

/** How a perpetual market stands. */
export function PerpFigures({ stats }: { stats: RadarPerpStats }) {
  const tc = useTradeColors()
  const { funding, openInterestUsd, maxLeverage, markPx, oraclePx, dayNtlVlm } = stats
  const isPaid = (funding ?? 0) >= 0
  const price = (value: number | undefined) => (value === undefined ? '--' : `$${fmtPrice(value)}`)
  return (
    <FigureGrid
      columns={3}
      figures={[
        {
          label: '资金费率',
          value:
            funding === undefined ? '--' : `${isPaid ? '+' : ''}${(funding * 100).toFixed(4)}%`,
          color: funding === undefined ? undefined : isPaid ? tc.buy : tc.sell,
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
