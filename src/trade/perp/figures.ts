/** "1,234.5": at most so many decimals. */
export const figure = (value: number, decimals: number) =>
  value.toLocaleString('en-US', { maximumFractionDigits: decimals })

/** Gains carry a plus; what rounds to nothing is no loss. */
const signed = (text: string) =>
  /^-[0.]+$/.test(text) ? `+${text.slice(1)}` : text.replace(/^\d/, '+$&')

/** "+1,234.50": always two decimals, so that it keeps its width while it moves. */
export const gain = (value: number) => signed(fixed(value, 2))

export const gainPercent = (percent: number) => `${signed(percent.toFixed(2))}%`

/** Of a text of the two above: the colour never says something else than the sign. */
export const isLoss = (text: string) => text.startsWith('-')

/** "$1,234.5", or "--" for what is unknown or nothing. */
export const dollars = (value: number | null | undefined) =>
  value && value > 0 ? `$${figure(value, 2)}` : '--'

/** Always so many decimals: for columns that must stay in line. */
export const fixed = (value: number, decimals: number) =>
  value.toLocaleString('en-US', {
    minimumFractionDigits: decimals,
    maximumFractionDigits: decimals,
  })
