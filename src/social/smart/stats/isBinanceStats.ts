import type { TraderStats } from '../../../api/social'

/** Figures from anywhere else are not shown. */
export const isBinanceStats = (stats?: TraderStats | null): stats is TraderStats =>
  stats?.source === 'binance'
