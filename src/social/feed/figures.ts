import type { LangCode } from '../../i18n/i18n'

const withoutTrailingZeros = (text: string) => text.replace(/\.?0+$/, '')

/** A short dollar amount. The minus of a loss follows the "$". */
export function usd(value: unknown): string {
  const amount = finite(value)
  const size = Math.abs(amount)
  if (size >= 1e6) return `$${withoutTrailingZeros((amount / 1e6).toFixed(2))}M`
  if (size >= 1000) return `$${withoutTrailingZeros((amount / 1000).toFixed(2))}K`
  const text = withoutTrailingZeros(amount.toFixed(size >= 1 ? 2 : size >= 0.01 ? 4 : 6))
  return `$${text === '-0' ? '0' : text}`
}

/** A short quantity of a token; empty for none. */
export function fmtQty(value: unknown): string {
  const amount = finite(value)
  const size = Math.abs(amount)
  if (size === 0) return ''
  if (size >= 1e6) return `${withoutTrailingZeros((amount / 1e6).toFixed(2))}M`
  if (size >= 1000) return Math.round(amount).toLocaleString('en-US')
  if (size >= 1) return String(Math.round(amount * 100) / 100)
  if (size >= 0.01) return String(Math.round(amount * 10_000) / 10_000)
  return String(Number(amount.toPrecision(2)))
}

function finite(value: unknown): number {
  const amount = Number(value)
  return Number.isFinite(amount) ? amount : 0
}

/** A symbol without the market or network that may stand before it. */
export function cleanSym(symbol?: string | null): string {
  return String(symbol ?? '').replace(/^[^:\s]+:/, '') || '—'
}

/** How long ago something was, in a form that no table of texts translates. */
export function timeAgo(isoTime: string | null | undefined, lang: LangCode): string {
  const date = new Date(isoTime ?? '')
  if (!isoTime || Number.isNaN(date.getTime())) return ''
  // texts off: these forms are final
  const [now, minute, hour, day] =
    lang === 'en' ? ['just now', 'm', 'h', 'd'] : ['刚刚', ' 分钟前', ' 小时前', ' 天前']
  // texts on
  const minutes = Math.floor((Date.now() - date.getTime()) / 60_000)
  const hours = Math.floor(minutes / 60)
  const days = Math.floor(hours / 24)
  if (minutes < 1) return `${now}`
  if (minutes < 60) return `${minutes}${minute}`
  if (hours < 24) return `${hours}${hour}`
  if (days < 30) return `${days}${day}`
  const twoDigits = (part: number) => String(part).padStart(2, '0')
  return [date.getFullYear(), twoDigits(date.getMonth() + 1), twoDigits(date.getDate())].join('-')
}

/** How large a token was at the time of a trade. */
export function atMarketCap(marketCapUsd: unknown, inChinese: boolean): string {
  const marketCap = finite(marketCapUsd)
  if (marketCap <= 0) return ''
  const size =
    marketCap >= 1e9 ? `$${withoutTrailingZeros((marketCap / 1e9).toFixed(2))}B` : usd(marketCapUsd)
  return inChinese ? `以 ${size} 市值` : `at ${size} mcap` // not shown through the tables
}
