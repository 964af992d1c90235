const two = (n: number) => String(n).padStart(2, '0')

/** Local hours and minutes, as in 09:05. */
export const clock = (date: Date) => `${two(date.getHours())}:${two(date.getMinutes())}`

/** Month and day with the time, as in 3/7 09:05. */
export const dayAndClock = (date: Date) => `${date.getMonth() + 1}/${date.getDate()} ${clock(date)}`

/** When the last message of a conversation was written; empty for a time that is none. */
export function fmtTime(time: string | null | undefined, now = new Date()): string {
  const date = new Date(time ?? '')
  if (Number.isNaN(date.getTime())) return ''
  return date.toDateString() === now.toDateString() ? clock(date) : dayAndClock(date)
}
