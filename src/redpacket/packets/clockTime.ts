import { formatClock, readTime, twoDigits } from '../../format/times'

/** Formats a time from the service, such as "3-05 16:07". Returns an empty string for invalid times. */
export function clockTime(text?: string): string {
  const time = new Date(readTime(text))
  if (Number.isNaN(time.getTime())) return ''
  return `${time.getMonth() + 1}-${twoDigits(time.getDate())} ${formatClock(time)}`
}
