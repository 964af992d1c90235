import { formatDay, recentDay } from '../../format/times'

type DaySection<Item> = { title: string; data: Item[] }

/** Groups entries by day. The titles "今天" and "昨天" still need translation. */
export function groupByDay<Item extends { created_at: string }>(
  items: readonly Item[],
  now: Date,
): DaySection<Item>[] {
  const sections: DaySection<Item>[] = []
  for (const item of items) {
    const date = new Date(item.created_at)
    const title = recentDay(date, now) ?? formatDay(date, now)
    const last = sections.at(-1)
    if (last?.title === title) last.data.push(item)
    else sections.push({ title, data: [item] })
  }
  return sections
}
