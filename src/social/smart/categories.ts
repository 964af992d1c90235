/** What tracked traders trade, in the order in which one chooses. */
export const RADAR_CATEGORIES = [
  { key: 'all', label: '全部' },
  { key: 'perp', label: '合约' },
  { key: 'meme', label: 'Meme' },
  { key: 'spot', label: '现货' },
] as const

export type RadarCategory = (typeof RADAR_CATEGORIES)[number]['key']

/** A source text; the service may know categories that have none. */
export const categoryLabel = (category = ''): string =>
  RADAR_CATEGORIES.find(({ key }) => key === category)?.label ?? category
