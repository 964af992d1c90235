import type { RadarTrader } from '../../../api/social'
import { fmtT, useT } from '../../../i18n/i18n'
import { categoryLabel } from '../categories'

/** One line on what a trader trades, where, and how much. */
export function useAboutTrader(trader: RadarTrader, showsCategory: boolean): string {
  const t = useT()
  const { category, chain, tradeCount = 0 } = trader
  return [
    showsCategory && t(...categoryLabel(category)),
    chain?.toUpperCase(),
    fmtT(t('成交 {n}'), { n: tradeCount }),
  ]
    .filter(Boolean)
    .join(' · ')
}
