export const CHART_HEIGHT = 128

/** Distances in points: from the chart's top to the highest value, and from there to the lowest one. */
const TOP = 24
const SPAN = 98
const LABEL_WIDTH = 60

type ValueLine = {
  points: { x: number; y: number }[]
  /** SVG paths of the line and of the area below it. */
  line: string
  area: string
  highest: number
  lowest: number
  /** The side on which the label of the lowest value covers less of the line. */
  lowestLabel: 'start' | 'end'
}

/** Calculates the line of a chart. Returns null if there are too few values. */
export function valueLine(values: readonly number[], width: number): ValueLine | null {
  if (values.length < 2 || width <= 0) return null
  const lowest = Math.min(...values)
  const highest = Math.max(...values)
  const points = values.map((value, index) => ({
    x: (index * width) / (values.length - 1),
    y: TOP + SPAN * (1 - (value - lowest) / (highest - lowest || 1)),
  }))
  const lowPoint = (from: number, to: number) =>
    Math.max(...points.filter(({ x }) => x >= from && x <= to).map(({ y }) => y))
  const isLowAtEnd = lowPoint(width - LABEL_WIDTH, width) > lowPoint(0, LABEL_WIDTH)
  const line = points.map(({ x, y }) => `${x.toFixed(1)},${y.toFixed(1)}`).join(' L')
  return {
    points,
    line: `M${line}`,
    area: `M0,${CHART_HEIGHT} L${line} L${width},${CHART_HEIGHT} Z`,
    highest,
    lowest,
    lowestLabel: isLowAtEnd ? 'start' : 'end',
  }
}

/** Returns the index of the point closest to a touch, also outside of the chart. */
export function pointAt(x: number, width: number, count: number): number {
  const index = Math.round((x / width) * (count - 1))
  return Math.min(count - 1, Math.max(0, index))
}
