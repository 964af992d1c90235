import { formatBalance, fromBaseUnits } from '../../format/amounts'
import { formatClock, isoDay } from '../../format/times'

/** Formats an amount with at most six decimals. A smaller one shows as "<0.000001" and not as 0. */
export function amountFigure(units: bigint, decimals: number): string {
  const figure = formatBalance(fromBaseUnits(units, Math.max(0, decimals)))
  return units > 0n && figure === '0' ? '<0.000001' : figure
}

const YEAR_2100 = 4_102_444_800

/** Formats a time in the device's time zone. Empty if there is none. */
export function fmtDate(seconds: number | null): string {
  if (!seconds) return ''
  if (seconds > YEAR_2100) return '∞'
  const date = new Date(seconds * 1000)
  return `${isoDay(date)} ${formatClock(date)}`
}
