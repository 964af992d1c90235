import { formatBalance, fromBaseUnits } from '../../format/amounts'
import { formatClock, isoDay } from '../../format/times'

/** For reading: at most six decimals, cut. What is too small for them must not read as nothing. */
export function amountFigure(units: bigint, decimals: number): string {
  const figure = formatBalance(fromBaseUnits(units, Math.max(0, decimals)))
  return units > 0n && figure === '0' ? '<0.000001' : figure
}

const YEAR_2100 = 4_102_444_800

/** Date and minute on this device's clock; empty for no date. */
export function fmtDate(seconds: number | null): string {
  if (!seconds) return ''
  if (seconds > YEAR_2100) return '∞'
  const date = new Date(seconds * 1000)
  return `${isoDay(date)} ${formatClock(date)}`
}
