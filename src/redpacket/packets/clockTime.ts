import { formatClock, readTime, twoDigits } from '../../format/times'

/** "3-05 16:07" of a time as the service writes it; nothing for a text that is none. */
export function clockTime(text?: string): string {
  const time = new Date(readTime(text))
  if (Number.isNaN(time.getTime())) return ''
  return `${time.getMonth() + 1}-${twoDigits(time.getDate())} ${formatClock(time)}`
}
