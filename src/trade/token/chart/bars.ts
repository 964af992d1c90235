/** One bar of a price chart. */
export type Candle = {
  /** Unix time in seconds. Charts also accept milliseconds. */
  t: number
  o: number
  h: number
  l: number
  c: number
  v: number
}

const MILLISECONDS_FROM = 1e12

/** Prepares candles for the chart: sorted, with unique times and complete figures. */
export function usableBars(candles: readonly Candle[]): Candle[] {
  const bars = candles
    .filter(({ t, c }) => Number.isFinite(t) && Number.isFinite(c) && c > 0)
    .sort((a, b) => a.t - b.t)
    .map(({ t, o, h, l, c, v }) => {
      const orClose = (price: number) => (Number.isFinite(price) && price > 0 ? price : c)
      return {
        t: Math.floor(t > MILLISECONDS_FROM ? t / 1000 : t),
        o: orClose(o),
        h: orClose(h),
        l: orClose(l),
        c,
        v: Number.isFinite(v) ? v : 0,
      }
    })
  return bars.filter(({ t }, index) => t !== bars[index + 1]?.t)
}

/** The moving average of the last `period` closes, from the first full period on. */
export function movingAverage(bars: readonly Candle[], period: number): (number | undefined)[] {
  let sum = 0
  return bars.map(({ c }, index) => {
    sum += c - (bars[index - period]?.c ?? 0)
    return index >= period - 1 ? sum / period : undefined
  })
}

/** Returns the price step of the axis. */
export function priceStep(bars: readonly Candle[]): number {
  const lowest = Math.min(...bars.map(({ l }) => l).filter((low) => low > 0))
  return Number.isFinite(lowest) ? Math.min(0.01, 10 ** (Math.floor(Math.log10(lowest)) - 3)) : 0.01
}

const AXIS_STEPS = 3

/** Estimates the distance between two labels of the price axis. */
export function axisStep(bars: readonly Candle[]): number {
  const prices = bars.flatMap(({ h, l }) => [h, l]).filter(Number.isFinite)
  return prices.length ? (Math.max(...prices) - Math.min(...prices)) / AXIS_STEPS : 0
}

/** The change in percent against the previous close, or against the open for the first bar. */
export function barChange(bars: readonly Candle[], index: number): number {
  const from = bars[index - 1]?.c ?? bars[index]?.o
  const to = bars[index]?.c
  return from && to ? (to / from - 1) * 100 : 0
}
