import { formatShortDay, recentDay } from '../../format/times'
import type { Translate } from '../../i18n/i18n'
import type { ListedTx } from '../records/txRecords'

/** The filter chips. "contract" includes approvals. */
export type Filter = 'all' | 'in' | 'out' | 'swap' | 'bridge' | 'contract'

export const FILTERS: { filter: Filter; label: string }[] = [
  { filter: 'all', label: '全部' },
  { filter: 'in', label: '收入' },
  { filter: 'out', label: '转账' },
  { filter: 'swap', label: '兑换' },
  { filter: 'bridge', label: '跨链' },
  { filter: 'contract', label: '合约' },
]

/** Searches only the loaded records. */
export function findRecords(records: readonly ListedTx[], filter: Filter, query: string) {
  const term = query.toLowerCase()
  return records.filter((tx) => {
    const { category, symbol, chain, hash, from, to, peerName, approveToken, approveSpender } = tx
    const fits =
      filter === 'all' || category === filter || (filter === 'contract' && category === 'approval')
    if (!fits || !term) return fits
    const text = [symbol, chain, hash, from, to, peerName, approveToken, approveSpender].join(' ')
    return text.toLowerCase().includes(term)
  })
}

/** The heading of a record's day. */
export function dayKey(ts: number | undefined, t: Translate, today: Date): string {
  if (!ts) return t('更早')
  const date = new Date(ts)
  const recent = recentDay(date, today)
  return recent ? t(recent) : formatShortDay(date, today)
}

/**
 * One line of the list. The rows of a day share a card, so the first and the last one have round
 * corners.
 */
export type Line =
  { key: string; day: string } | { key: string; tx: ListedTx; isFirst: boolean; isLast: boolean }

export function toLines(records: readonly ListedTx[], t: Translate, today: Date): Line[] {
  const lines: Line[] = []
  let day = ''
  let lastDate = ''
  for (const [index, tx] of records.entries()) {
    // Formatting a date is slow, so it happens once per day.
    const date = tx.ts ? new Date(tx.ts).toDateString() : ''
    const name = index > 0 && date === lastDate ? day : dayKey(tx.ts, t, today)
    lastDate = date
    const isFirst = index === 0 || name !== day
    if (isFirst) {
      const before = lines.at(-1)
      if (before && 'tx' in before) before.isLast = true
      lines.push({ key: `day ${index}`, day: name })
      day = name
    }
    const isLast = index === records.length - 1
    lines.push({ key: `${tx.chain}:${tx.hash}:${index}`, tx, isFirst, isLast })
  }
  return lines
}
