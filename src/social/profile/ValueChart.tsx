/*
 * Draws a value series as a line with a filled area and lets a finger pick one point of it. The
 * chosen range cuts the series to `shown`, from which `valueLine` computes the shapes for the
 * measured width. `touched` is an index into `shown`, and it links the finger, the marker and the
 * figures in the head. Without a touch the head shows the latest point.
 */
import { useMemo, useState } from 'react'
import { type GestureResponderEvent, Pressable, StyleSheet, View } from 'react-native'
import type { ProfileValuation } from '../../api/social'
import { usd } from '../../format/figures'
import { useT } from '../../i18n/i18n'
import { Circle, Line, Path, Svg } from '../../platform/svg'
import { Text } from '../../ui/Text'
import { color, inRow } from '../../ui/theme'
import { CHART_HEIGHT, pointAt, valueLine } from './valueLine'

/**
 * How many points to keep, counted from the end of the series. With 45 points, '7D' keeps indexes
 * 38 to 44; with only 5 it keeps all 5. Infinity makes `slice` start at the beginning.
 */
const RANGES = { '7D': 7, '30D': 30, ALL: Number.POSITIVE_INFINITY }
type Range = keyof typeof RANGES

type Props = { series: NonNullable<ProfileValuation['valueSeries']> }

/** The value of a profile over time. Touching the chart shows a single day. */
export function ValueChart({ series }: Props) {
  const t = useT()
  const [range, setRange] = useState<Range>('ALL')
  // Stays 0 until the first layout reports the real width.
  const [width, setWidth] = useState(0)
  const [touched, setTouched] = useState<number | null>(null)

  const shown = useMemo(() => series.slice(-RANGES[range]), [series, range])
  // Computed again only for another range, series or width, so moving a finger doesn't rebuild the
  // paths. The result can be missing; then nothing is drawn and touches are ignored.
  const chart = useMemo(
    () =>
      valueLine(
        shown.map((point) => point.usd),
        width,
      ),
    [shown, width],
  )
  // Without a touch this is the last point. An empty series looks up index -1, which gives
  // undefined, so the head shows '--'.
  const selected = shown[touched ?? shown.length - 1]
  // `chart.points` has the same order as `shown`, so one index serves both.
  const marker = touched === null ? undefined : chart?.points[touched]
  // Compares the last shown value with the first, so the colour can change with the range. From
  // 100 to 90 is red; equal values, or no values, are green.
  const lineColor = (shown.at(-1)?.usd ?? 0) >= (shown[0]?.usd ?? 0) ? color.greenInk : color.redInk

  // Used for both the first touch and each move, so the marker follows the finger from point to
  // point.
  const onTouch = ({ nativeEvent }: GestureResponderEvent) => {
    if (chart) setTouched(pointAt(nativeEvent.locationX, width, shown.length))
  }
  // Also runs when another view takes over the gesture, such as a scrolling parent. Otherwise the
  // marker would stay after the finger is gone.
  const endTouch = () => setTouched(null)

  return (
    <View style={styles.box}>
      <View style={styles.head}>
        <View>
          <Text style={styles.value}>{selected ? usd(selected.usd) : '--'}</Text>
          <Text style={styles.small}>{selected?.date}</Text>
        </View>
        <View role="tablist" style={styles.ranges}>
          {(Object.keys(RANGES) as Range[]).map((key) => (
            <Pressable
              key={key}
              role="tab"
              aria-selected={key === range}
              hitSlop={4}
              onPress={() => {
                setRange(key)
                // An index from the old range may not exist in the new one: point 20 of 30 has no
                // match among 7.
                setTouched(null)
              }}
              style={[styles.range, key === range && styles.chosen]}
            >
              <Text style={[styles.rangeText, key === range && { color: color.blueInk }]}>
                {key === 'ALL' ? t('全部') : key}
              </Text>
            </Pressable>
          ))}
        </View>
      </View>

      <View
        onLayout={({ nativeEvent }) => setWidth(Math.round(nativeEvent.layout.width))}
        onStartShouldSetResponder={() => true}
        onMoveShouldSetResponder={() => true}
        onResponderGrant={onTouch}
        onResponderMove={onTouch}
        onResponderRelease={endTouch}
        onResponderTerminate={endTouch}
        style={styles.chart}
      >
        {chart && (
          <View style={styles.drawing}>
            <Svg width={width} height={CHART_HEIGHT}>
              <Path d={chart.area} fill={lineColor} fillOpacity={0.08} />
              <Path
                d={chart.line}
                fill="none"
                stroke={lineColor}
                strokeWidth={2}
                strokeLinejoin="round"
                strokeLinecap="round"
              />
              {marker && (
                <>
                  <Line
                    x1={marker.x}
                    x2={marker.x}
                    y1={0}
                    y2={CHART_HEIGHT}
                    stroke={color.primary}
                    strokeDasharray="3 3"
                  />
                  <Circle
                    cx={marker.x}
                    cy={marker.y}
                    r={4}
                    fill={color.primary}
                    stroke={color.bg}
                    strokeWidth={2}
                  />
                </>
              )}
            </Svg>
            <Text style={[styles.small, styles.highest]}>{usd(chart.highest)}</Text>
            <Text style={[styles.small, styles.lowest, { [chart.lowestLabel]: 0 }]}>
              {usd(chart.lowest)}
            </Text>
          </View>
        )}
      </View>
    </View>
  )
}

/**
 * `chart` has a fixed height, so the layout doesn't jump when the drawing appears after the first
 * measurement. The label for the lowest value gets its side at render, from `chart.lowestLabel`.
 */
const styles = StyleSheet.create({
  box: { marginTop: 14, gap: 8 },
  head: { ...inRow, justifyContent: 'space-between' },
  value: { fontSize: 15, fontWeight: '700', color: color.text },
  small: { fontSize: 10, color: color.muted },
  ranges: { flexDirection: 'row', gap: 4 },
  range: { paddingHorizontal: 10, paddingVertical: 5, borderRadius: 8 },
  chosen: { backgroundColor: color.primaryTint },
  rangeText: { fontSize: 12, fontWeight: '700', color: color.muted },
  chart: { height: CHART_HEIGHT },
  // Touch positions are relative to the chart, not to its children.
  drawing: { pointerEvents: 'none' },
  highest: { position: 'absolute', top: 9, end: 0 },
  lowest: { position: 'absolute', bottom: 0 },
})
