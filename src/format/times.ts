/**
 * Formats times in the time zone of the device. Dates follow the user's language, so that 7 March
 * does not read as 3 July.
 */
import { dateLocale, fmtT, translate, useI18n } from '../i18n/i18n'

export const twoDigits = (part: number): string => String(part).padStart(2, '0')

/** "09:05" */
export const formatClock = (date: Date): string =>
  `${twoDigits(date.getHours())}:${twoDigits(date.getMinutes())}`

const FORMATS = {
  day: { month: 'short', day: 'numeric' },
  dayOfYear: { year: 'numeric', month: 'short', day: 'numeric' },
  short: { month: 'numeric', day: 'numeric' },
  shortOfYear: { year: 'numeric', month: 'numeric', day: 'numeric' },
  column: { month: '2-digit', day: '2-digit' },
  columnOfYear: { year: 'numeric', month: '2-digit', day: '2-digit' },
} as const

/** Cached, because creating a format takes longer than using it a hundred times. */
const cachedFormats = new Map<string, Intl.DateTimeFormat>()

function formatWith(date: Date, form: keyof typeof FORMATS): string {
  if (Number.isNaN(date.getTime())) return ''
  const locale = dateLocale()
  const key = `${form} ${locale}`
  const format = cachedFormats.get(key) ?? new Intl.DateTimeFormat(locale, FORMATS[form])
  cachedFormats.set(key, format)
  return format.format(date)
}

/** Includes the year in dates of other years. */
const formatDayWith = (date: Date, now: Date, form: 'day' | 'short' | 'column') =>
  formatWith(date, date.getFullYear() === now.getFullYear() ? form : `${form}OfYear`)

/** "Mar 7", or "Mar 7, 2025" in another year. */
export const formatDay = (date: Date, now: Date): string => formatDayWith(date, now, 'day')

/** "03/07", or "03/07/2025" in another year: for columns. */
export const formatShortDay = (date: Date, now: Date): string => formatDayWith(date, now, 'column')

/** "3/7 09:05", or "3/7/2025 09:05" in another year. */
export const formatShortDateTime = (date: Date, now: Date): string =>
  `${formatDayWith(date, now, 'short')} ${formatClock(date)}`

/** "Mar 7, 2026 09:05": for details. */
export const formatDateTime = (date: Date): string =>
  Number.isNaN(date.getTime()) ? '' : `${formatWith(date, 'dayOfYear')} ${formatClock(date)}`

/** Returns the source text for today or yesterday, or null. */
export function recentDay(date: Date, now: Date): '今天' | '昨天' | null {
  const startOf = (day: Date) => new Date(day.getFullYear(), day.getMonth(), day.getDate())
  const today = startOf(now)
  if (date >= today) return '今天'
  // Days with a clock change don't have 24 hours.
  today.setDate(today.getDate() - 1)
  return date >= today ? '昨天' : null
}

/** "2026-03-07", the same in every language. */
export const isoDay = (date: Date): string =>
  [date.getFullYear(), twoDigits(date.getMonth() + 1), twoDigits(date.getDate())].join('-')

/** Formats the time of a conversation's last message, or returns an empty text for an invalid one. */
export function fmtTime(time: string | null | undefined, now: Date): string {
  const date = new Date(time ?? '')
  if (Number.isNaN(date.getTime())) return ''
  return date.toDateString() === now.toDateString()
    ? formatClock(date)
    : formatShortDateTime(date, now)
}

/** Parses a time of a service to milliseconds, or NaN. Without a time zone it is UTC. */
export function readTime(time?: string | null): number {
  const text = time ?? ''
  const hasZone = /z|\+\d|-\d\d:\d\d$/i.test(text)
  return Date.parse(text.replace(' ', 'T') + (hasZone ? '' : 'Z'))
}

/** Returns the age in its largest unit, or null after a month. */
function ageOf(time: number, now: number): { count: number; unit: keyof typeof AGES } | null {
  const minutes = Math.floor((now - time) / 60_000)
  if (minutes < 1) return { count: 0, unit: 'now' }
  if (minutes < 60) return { count: minutes, unit: 'm' }
  const hours = Math.floor(minutes / 60)
  if (hours < 24) return { count: hours, unit: 'h' }
  const days = Math.floor(hours / 24)
  return days < 30 ? { count: days, unit: 'd' } : null
}

const AGES = { now: '刚刚', m: '{n} 分钟前', h: '{n} 小时前', d: '{n} 天前' }

/** "5m" or "just now", in the language of the app. */
export function timeAgo(isoTime: string | null | undefined, now: number): string {
  const date = new Date(isoTime ?? '')
  if (!isoTime || Number.isNaN(date.getTime())) return ''
  const age = ageOf(date.getTime(), now)
  const { lang } = useI18n.getState()
  return age ? fmtT(translate(lang, AGES[age.unit]), { n: age.count }) : isoDay(date)
}

/** Formats the age of a feed item: short in English, and as a date after a month. */
export function feedAge(isoTime: string, now: number): string {
  const date = new Date(isoTime)
  if (Number.isNaN(date.getTime())) return ''
  const age = ageOf(date.getTime(), now)
  if (!age) return formatDay(date, new Date(now))
  const isShort = age.unit === 'now' && useI18n.getState().lang === 'en'
  return isShort ? 'now' : timeAgo(isoTime, now)
}

/** 65 → "01:05", 3605 → "1:00:05" */
export function clockText(seconds: number): string {
  const hours = Math.floor(seconds / 3600)
  const minutesAndSeconds = `${twoDigits(Math.floor(seconds / 60) % 60)}:${twoDigits(seconds % 60)}`
  return hours > 0 ? `${hours}:${minutesAndSeconds}` : minutesAndSeconds
}

/** 75 → "1:15", for recordings; empty if the length is unknown. */
export function durationText(seconds?: number): string {
  const whole = Math.round(seconds ?? 0)
  return whole > 0 ? clockText(whole).replace(/^0/, '') : ''
}

/** "1h2m" or "5m", with a minimum of "0m". */
export function timeLeft(ms: number): string {
  const minutes = Math.max(0, Math.floor(ms / 60_000))
  return minutes >= 60 ? `${Math.floor(minutes / 60)}h${minutes % 60}m` : `${minutes}m`
}
