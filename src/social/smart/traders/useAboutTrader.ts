import type { RadarTrader } from '../../../api/social'
import { networkName } from '../../../chains/catalogue'
import { fmtT, useT } from '../../../i18n/i18n'
import { categoryLabel } from '../categories'

/** One line on what a trader trades, where, and how much. */
export function useAboutTrader(trader: RadarTrader, showsCategory: boolean): string {
  const t = useT()
  const { category, chain, tradeCount = 0 } = trader
  return [
    showsCategory && t(...categoryLabel(category)),
    networkName(chain),
    // The count stays on one line: in Chinese a line could end within a word, too.
    [...fmtT(t('成交 {n}'), { n: tradeCount }).replaceAll(' ', '\u00A0')].join('\u2060'),
  ]
    .filter(Boolean)
    .join(' · ')
}
