/*
 * Wraps a chart of lightweight-charts in a small object that the page drives with bars, a mode and
 * a scroll position. Every series is created once and filled by `setBars`, whatever the mode, so
 * `setMode` only switches visibility. Touches come back as indexes into the latest bars through a
 * map keyed by the shifted times. Colours, language and average periods are fixed at creation, so
 * a change of look needs a new chart, which must then get its bars and mode again.
 */
import {
  AreaSeries,
  CandlestickSeries,
  createChart,
  HistogramSeries,
  LineSeries,
  TickMarkType,
  type UTCTimestamp,
} from 'lightweight-charts'
import { axisStep, type Candle, movingAverage, priceStep } from './bars'
import {
  type ChartLang,
  chartPrice,
  decimalsFor,
  type Mark,
  markText,
  timeText,
  volumeText,
} from './figures'

export type ChartMode = 'candle' | 'line'

/** `up`, `down` and `line` need the form "#rrggbb", since an opacity is appended. */
export type ChartColors = {
  bg: string
  text: string
  grid: string
  up: string
  down: string
  line: string
  crosshair: string
}

export type ChartLook = { colors: ChartColors; lang: ChartLang; maPeriods: readonly number[] }

const AVERAGE_COLORS: Record<number, string> = {
  5: '#f0a13a',
  10: '#e0589a',
  20: '#34b6c8',
  30: '#e0603a',
  60: '#8b5cf6',
  120: '#12a150',
}
/**
 * Periods without an entry in the table use the text colour.
 */
export const averageColor = (period: number, colors: ChartColors) =>
  AVERAGE_COLORS[period] ?? colors.text

const BARS_AT_FIRST = 80

/**
 * Tick types that aren't listed here fall back to the clock time in `tickMarkFormatter`.
 */
const marks: Partial<Record<TickMarkType, Mark>> = {
  [TickMarkType.Year]: 'year',
  [TickMarkType.Month]: 'month',
  [TickMarkType.DayOfMonth]: 'day',
}

/**
 * Draws a chart. `onPoint` gets the touched bar or null, and `onWidth` the width of the plot area.
 */
export function drawChart(
  container: HTMLElement,
  { colors, lang, maPeriods }: ChartLook,
  onPoint: (index: number | null) => void,
  onWidth: (pixels: number) => void,
) {
  // The library only supports UTC, so the bars are shifted to local time.
  const shift = -new Date().getTimezoneOffset() * 60
  // `getTimezoneOffset` counts minutes and is negative east of Greenwich. At UTC+8 it returns
  // -480, so the shift is +28,800 seconds. Everything given to the library must use this function,
  // or the series and the lookup by time no longer match.
  const timeOf = (bar: Candle) => (bar.t + shift) as UTCTimestamp
  // `setBars` replaces this map, and the crosshair handler reads the variable on each call, so it
  // finds the current bars without subscribing again.
  let indexAt = new Map<unknown, number>()

  const crosshairLine = { color: colors.crosshair, labelBackgroundColor: colors.crosshair }
  const chart = createChart(container, {
    autoSize: true,
    layout: {
      background: { color: colors.bg },
      textColor: colors.text,
      fontSize: 10,
      attributionLogo: true,
    },
    grid: { vertLines: { color: colors.grid }, horzLines: { color: colors.grid } },
    rightPriceScale: { borderVisible: false, scaleMargins: { top: 0.12, bottom: 0.22 } },
    timeScale: {
      borderVisible: false,
      timeVisible: true,
      secondsVisible: false,
      rightOffset: 3,
      tickMarkFormatter: (time: UTCTimestamp, type: TickMarkType) =>
        markText(time, marks[type] ?? 'time', lang),
    },
    crosshair: { mode: 0, vertLine: crosshairLine, horzLine: crosshairLine },
    localization: { timeFormatter: (time: UTCTimestamp) => timeText(time, lang) },
    // Vertical gestures scroll the screen instead of the chart.
    handleScroll: { vertTouchDrag: false },
    handleScale: { axisPressedMouseMove: { time: true, price: false } },
  })

  const candles = chart.addSeries(CandlestickSeries, {
    upColor: colors.up,
    downColor: colors.down,
    wickUpColor: colors.up,
    wickDownColor: colors.down,
    borderVisible: false,
  })
  // The appended digits are the opacity in hexadecimal: 33 is 20 percent and 00 is transparent.
  // The area starts hidden, so a new chart shows candles until `setMode` is called.
  const area = chart.addSeries(AreaSeries, {
    lineColor: colors.line,
    lineWidth: 2,
    topColor: `${colors.line}33`,
    bottomColor: `${colors.line}00`,
    visible: false,
  })
  // Volume has a price scale of its own, since its large numbers would otherwise flatten the
  // candles.
  const volume = chart.addSeries(HistogramSeries, {
    priceScaleId: 'vol',
    priceFormat: { type: 'custom', formatter: volumeText },
    priceLineVisible: false,
    lastValueVisible: false,
  })
  // Volume takes the lowest 18 percent of the height. The prices end 22 percent above the bottom,
  // so the two don't overlap.
  volume.priceScale().applyOptions({ visible: false, scaleMargins: { top: 0.82, bottom: 0 } })
  const averages = maPeriods.map((period) => ({
    period,
    line: chart.addSeries(LineSeries, {
      color: averageColor(period, colors),
      lineWidth: 1,
      priceLineVisible: false,
      lastValueVisible: false,
      crosshairMarkerVisible: false,
    }),
  }))

  chart.timeScale().subscribeSizeChange(onWidth)
  // Away from the bars there is no matching time, so `onPoint` receives null.
  chart.subscribeCrosshairMove(({ time }) => onPoint(indexAt.get(time) ?? null))

  return {
    // The bars must be in ascending order with unique times, as the library requires. `usableBars`
    // prepares them that way.
    setBars(bars: readonly Candle[]) {
      indexAt = new Map(bars.map((bar, index) => [timeOf(bar), index]))
      const decimals = decimalsFor(axisStep(bars))
      const priceFormat = {
        type: 'custom',
        formatter: (price: number) => chartPrice(price, decimals),
        tickmarksFormatter: (prices: readonly number[]) => {
          // The axis labels use the real distance between the first two ticks instead of the
          // estimate: 1.0000 and 1.0005 need four decimals. With a single tick the distance is 0,
          // and `chartPrice` chooses the decimals itself.
          const [first = 0, second = first] = prices
          const visible = decimalsFor(Math.abs(second - first))
          return prices.map((price) => chartPrice(price, visible))
        },
        minMove: priceStep(bars),
      } as const
      // Both series need the format, because either can be the visible one.
      for (const series of [candles, area]) series.applyOptions({ priceFormat })

      candles.setData(
        bars.map((bar) => {
          return { time: timeOf(bar), open: bar.o, high: bar.h, low: bar.l, close: bar.c }
        }),
      )
      area.setData(bars.map((bar) => ({ time: timeOf(bar), value: bar.c })))
      // If no bar has volume, the series gets no data instead of a row of zeros.
      const traded = bars.some((bar) => bar.v > 0) ? bars : []
      volume.setData(
        traded.map((bar) => ({
          time: timeOf(bar),
          value: bar.v,
          color: `${bar.c >= bar.o ? colors.up : colors.down}66`,
        })),
      )
      for (const { period, line } of averages) {
        // The values are `undefined` before the first full period, and the library leaves such
        // points blank. The line for a period of 10 thus starts at the tenth bar.
        const values = movingAverage(bars, period)
        line.setData(bars.map((bar, index) => ({ time: timeOf(bar), value: values[index] })))
      }
    },
    // The averages belong to the candles and disappear in line mode, while the volume stays in
    // both.
    setMode(mode: ChartMode) {
      candles.applyOptions({ visible: mode === 'candle' })
      area.applyOptions({ visible: mode === 'line' })
      for (const { line } of averages) line.applyOptions({ visible: mode === 'candle' })
    },
    showLatest(count: number) {
      const time = chart.timeScale()
      // Up to 80 bars fill the whole width. With 200 bars the visible range runs from 120 to 202,
      // which leaves a little space after the latest bar.
      if (count <= BARS_AT_FIRST) time.fitContent()
      else time.setVisibleLogicalRange({ from: count - BARS_AT_FIRST, to: count + 2 })
    },
    remove: () => chart.remove(),
  }
}
