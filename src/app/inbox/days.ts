const MONTHS = ['Jan', 'Feb', 'Mar', 'Apr', 'May', 'Jun', 'Jul', 'Aug', 'Sep', 'Oct', 'Nov', 'Dec']
const DAY_MS = 24 * 60 * 60_000

/** The heading over the messages of one day; "今天" and "昨天" are still to be translated. */
export function dayLabel(createdAt: string, now: Date, chinese: boolean): string {
  const date = new Date(createdAt)
  const midnight = new Date(now.getFullYear(), now.getMonth(), now.getDate()).getTime()
  if (date.getTime() >= midnight) return '今天'
  if (date.getTime() >= midnight - DAY_MS) return '昨天'
  const [year, month, day] = [date.getFullYear(), date.getMonth(), date.getDate()]
  const thisYear = year === now.getFullYear()
  if (chinese) {
    // texts off: a date as only Chinese writes it
    const short = `${month + 1}月${day}日`
    return thisYear ? short : `${year}年${short}`
    // texts on
  }
  return `${MONTHS[month]} ${day}${thisYear ? '' : `, ${year}`}`
}

export type DaySection<Item> = { title: string; data: Item[] }

export function byDay<Item extends { created_at: string }>(
  items: readonly Item[],
  now: Date,
  chinese: boolean,
): DaySection<Item>[] {
  const sections: DaySection<Item>[] = []
  for (const item of items) {
    const title = dayLabel(item.created_at, now, chinese)
    const last = sections.at(-1)
    if (last?.title === title) last.data.push(item)
    else sections.push({ title, data: [item] })
  }
  return sections
}
