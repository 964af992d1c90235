import { dayAndClock, readTime } from '../../format/times'

/** "3/5 16:07" of a time as the service writes it; nothing for a text that is none. */
export function clockTime(text?: string): string {
  const time = new Date(readTime(text))
  return Number.isNaN(time.getTime()) ? '' : dayAndClock(time)
}
