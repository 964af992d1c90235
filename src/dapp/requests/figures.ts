import { fromBaseUnits } from '../../format/amounts'
import { clock, isoDay } from '../../format/times'

/** Cut after six digits, never rounded up. */
export function formatUnits(units: bigint, decimals: number): string {
  const [whole = '0', fraction] = fromBaseUnits(units, Math.max(0, decimals)).split('.')
  return fraction ? `${whole}.${fraction.slice(0, 6)}` : whole
}

/** An amount too small for six digits must not read as nothing. */
export const tinyAware = (units: bigint, text: string): string =>
  units > 0n && /^0(\.0*)?$/.test(text) ? '<0.000001' : text

const YEAR_2100 = 4_102_444_800

/** Date and minute on this device's clock; empty for no date. */
export function fmtDate(seconds: number | null): string {
  if (!seconds) return ''
  if (seconds > YEAR_2100) return '∞'
  const date = new Date(seconds * 1000)
  return `${isoDay(date)} ${clock(date)}`
}
