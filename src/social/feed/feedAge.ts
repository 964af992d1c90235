import { dateLocale } from '../../i18n/i18n'

/** The age of a feed row, as short as can be. The same in every language until it is a date. */
export function feedAge(isoTime: string): string {
  const at = Date.parse(isoTime)
  if (!at) return ''
  const minutes = Math.floor((Date.now() - at) / 60_000)
  const hours = Math.floor(minutes / 60)
  const days = Math.floor(hours / 24)
  if (minutes < 1) return 'now'
  if (minutes < 60) return `${minutes}m`
  if (hours < 24) return `${hours}h`
  return days < 30 ? `${days}d` : new Date(at).toLocaleDateString(dateLocale())
}
