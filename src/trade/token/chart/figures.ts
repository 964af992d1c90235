import { fmtPrice, formatFixed } from '../../../format/figures'
/** Short formats for the chart's prices, volumes and times. */

/** Returns the decimals that are needed to distinguish prices with this step. */
export const decimalsFor = (step: number): number =>
  step > 0 ? Math.min(18, Math.max(0, -Math.floor(Math.log10(step) + 1e-9))) : 0

/** `decimals` is the minimum number of decimals. */
export function chartPrice(price: number | undefined, decimals = 0): string {
  if (price === undefined || !Number.isFinite(price)) return '--'
  const text = usualPrice(price)
  return decimals > (text.split('.')[1]?.length ?? 0) ? formatFixed(price, decimals) : text
}

function usualPrice(price: number): string {
  const size = Math.abs(price)
  if (size >= 0.01) return fmtPrice(price)
  if (price === 0) return '0'
  const digits = Math.min(18, Math.max(4, 3 - Math.floor(Math.log10(size))))
  return price.toFixed(digits).replace(/\.?0+$/, '')
}

export function volumeText(volume: number | undefined): string {
  if (volume === undefined || !Number.isFinite(volume)) return '--'
  const size = Math.abs(volume)
  if (size >= 1e9) return `${(volume / 1e9).toFixed(2)}B`
  if (size >= 1e6) return `${(volume / 1e6).toFixed(2)}M`
  if (size >= 1e3) return `${(volume / 1e3).toFixed(2)}K`
  return volume.toFixed(size >= 1 ? 0 : 2)
}

export type ChartLang = 'en' | 'zh'

const MONTHS = 'Jan Feb Mar Apr May Jun Jul Aug Sep Oct Nov Dec'.split(' ')
const two = (value: number) => String(value).padStart(2, '0')

/** Returns the parts of a time that was already shifted to local time. */
function partsOf(shiftedSeconds: number) {
  const date = new Date(shiftedSeconds * 1000)
  return {
    year: date.getUTCFullYear(),
    month: date.getUTCMonth(),
    day: date.getUTCDate(),
    clock: `${two(date.getUTCHours())}:${two(date.getUTCMinutes())}`,
  }
}

/** The time at the crosshair, such as "Jan 5, 2026 09:05". */
export function timeText(shiftedSeconds: number, lang: ChartLang): string {
  const { year, month, day, clock } = partsOf(shiftedSeconds)
  return lang === 'en'
    ? `${MONTHS[month]} ${day}, ${year} ${clock}`
    : `${year}-${two(month + 1)}-${two(day)} ${clock}`
}

export type Mark = 'year' | 'month' | 'day' | 'time'

/** The labels of the time axis. */
export function markText(shiftedSeconds: number, mark: Mark, lang: ChartLang): string {
  const { year, month, day, clock } = partsOf(shiftedSeconds)
  switch (mark) {
    case 'year':
      return String(year)
    case 'month':
      return lang === 'en' ? `${MONTHS[month]}` : `${month + 1}月` // not shown: the page translates by itself
    case 'day':
      return lang === 'en' ? `${MONTHS[month]} ${day}` : `${two(month + 1)}-${two(day)}`
    case 'time':
      return clock
  }
}
