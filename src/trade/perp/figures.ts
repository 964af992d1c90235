/** "1,234.5": at most so many decimals. */
export const figure = (value: number, decimals: number) =>
  value.toLocaleString('en-US', { maximumFractionDigits: decimals })

/** Gains carry a plus; what rounds to nothing counts as one. */
export function gain(value: number, decimals = 2): string {
  const text = figure(value, decimals)
  if (text === '-0') return '+0'
  return value < 0 ? text : `+${text}`
}

/** A percentage with its sign and always two decimals, so that it keeps its width. */
export function gainPercent(percent: number): string {
  const text = percent.toFixed(2)
  return `${text.startsWith('-') ? '' : '+'}${text}%`
}

/** "$1,234.5", or "--" for what is unknown or nothing. */
export const dollars = (value: number | null | undefined) =>
  value && value > 0 ? `$${figure(value, 2)}` : '--'

/** Always so many decimals: for columns that must stay in line. */
export const fixed = (value: number, decimals: number) =>
  value.toLocaleString('en-US', {
    minimumFractionDigits: decimals,
    maximumFractionDigits: decimals,
  })
