import type { TranslateArgs } from '../../i18n/i18n'

export type RadarCategory = 'all' | 'perp' | 'meme' | 'spot'

/** Categories of tracked traders, in display order. */
export const RADAR_CATEGORIES: readonly { key: RadarCategory; label: TranslateArgs }[] = [
  { key: 'all', label: ['全部'] },
  { key: 'perp', label: ['合约', '永续'] },
  { key: 'meme', label: ['Meme'] },
  { key: 'spot', label: ['现货'] },
]

/** Source texts. Unknown categories of the service have none. */
export const categoryLabel = (category = ''): TranslateArgs =>
  RADAR_CATEGORIES.find(({ key }) => key === category)?.label ?? [category]
