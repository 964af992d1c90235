'use dom'

// On phones this runs in a separate web view, in the browser it is part of the page.

import type { DOMProps } from 'expo/build/dom/dom.types'
import { type CSSProperties, useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react'
import { formatSignedPercent, isLoss } from '../../../format/figures'
import { axisStep, barChange, type Candle, movingAverage, usableBars } from './bars'
import { averageColor, type ChartLook, type ChartMode, drawChart } from './drawChart'
import { chartPrice, decimalsFor, volumeText } from './figures'

type Props = {
  candles: readonly Candle[]
  mode: ChartMode
  /** Identifies the data. After a change, the chart scrolls to the latest bar. */
  dataKey: string
  look: ChartLook
  onReady: () => Promise<void>
  dom?: DOMProps
}

export default function ChartPage({ candles, mode, dataKey, look, onReady }: Props) {
  const container = useRef<HTMLDivElement>(null)
  const chart = useRef<ReturnType<typeof drawChart>>(null)
  const shownKey = useRef('')
  const [pointed, setPointed] = useState<number | null>(null)
  /** The width without the price axis, which grows with the digits of the prices. */
  const [width, setWidth] = useState(0)
  const bars = useMemo(() => usableBars(candles), [candles])

  // Each message from the app creates new objects with equal content.
  const lookText = JSON.stringify(look)
  useLayoutEffect(() => {
    if (!container.current) return
    const drawn = drawChart(container.current, JSON.parse(lookText), setPointed, setWidth)
    chart.current = drawn
    shownKey.current = ''
    return () => drawn.remove()
  }, [lookText])

  // Depends on `lookText` because a new chart needs its bars again.
  useLayoutEffect(() => {
    chart.current?.setBars(bars)
    if (bars.length === 0 || shownKey.current === dataKey) return
    shownKey.current = dataKey
    chart.current?.showLatest(bars.length)
  }, [bars, dataKey, lookText])

  useLayoutEffect(() => chart.current?.setMode(mode), [mode, lookText])

  useEffect(() => void onReady(), [])

  const index = pointed !== null && pointed < bars.length ? pointed : bars.length - 1
  return (
    <div dir="ltr" style={{ position: 'absolute', inset: 0, background: look.colors.bg }}>
      <div ref={container} style={{ position: 'absolute', inset: 0 }} />
      <Legend bars={bars} index={index} mode={mode} look={look} width={width} />
    </div>
  )
}

const labels = {
  en: { o: 'O', h: 'H', l: 'L', c: 'C', v: 'Vol' },
  // texts off: the page has no language tables
  zh: { o: '开', h: '高', l: '低', c: '收', v: '量' },
  // texts on
}

type LegendProps = {
  bars: readonly Candle[]
  index: number
  mode: ChartMode
  look: ChartLook
  width: number
}

/** Shows the figures of the touched bar, else of the latest one. */
function Legend({ bars, index, mode, look, width }: LegendProps) {
  const { colors, lang, maPeriods } = look
  const averages = useMemo(
    () => maPeriods.map((period) => ({ period, values: movingAverage(bars, period) })),
    [bars, maPeriods],
  )
  const decimals = useMemo(() => decimalsFor(axisStep(bars)), [bars])
  const price = (value: number | undefined) => chartPrice(value, decimals)
  const bar = bars[index]
  if (!bar) return null
  const name = labels[lang]
  const change = formatSignedPercent(barChange(bars, index))
  const isCandle = mode === 'candle'

  return (
    <div data-testid="chart-legend" style={{ ...legendBox, width, color: colors.text }}>
      <div style={legendLine}>
        {isCandle && (
          <>
            <span>{`${name.o} ${price(bar.o)}`}</span>
            <span>{`${name.h} ${price(bar.h)}`}</span>
            <span>{`${name.l} ${price(bar.l)}`}</span>
          </>
        )}
        <span>{`${name.c} ${price(bar.c)}`}</span>
        <span style={{ color: isLoss(change) ? colors.down : colors.up }}>{change}</span>
        {bar.v > 0 && <span>{`${name.v} ${volumeText(bar.v)}`}</span>}
      </div>
      {isCandle && (
        <div style={legendLine}>
          {averages.map(({ period, values }) => (
            <b key={period} style={{ color: averageColor(period, colors) }}>
              {`MA${period} ${price(values[index])}`}
            </b>
          ))}
        </div>
      )}
    </div>
  )
}

const legendBox: CSSProperties = {
  position: 'absolute',
  left: 0,
  top: 4,
  boxSizing: 'border-box',
  paddingInline: 8,
  zIndex: 3, // above the chart's own layers
  font: '10px/14px system-ui, sans-serif',
  pointerEvents: 'none',
}
/** Hides figures that don't fit into the line, instead of cutting them. */
const legendLine: CSSProperties = {
  display: 'flex',
  flexWrap: 'wrap',
  columnGap: 5,
  height: 14,
  overflow: 'hidden',
  whiteSpace: 'nowrap',
}
