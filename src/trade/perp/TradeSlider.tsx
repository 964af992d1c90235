/*
 * Turns touches on a track into numbers for `onChange`, and draws the thumb from the `value` that
 * the parent passes back, so nothing moves until the parent stores the new number. The layout
 * callback keeps the measured width in a ref, which `follow` reads when a touch starts and on each
 * move. Drawing goes the other way, from value to percentage.
 */
import { useRef } from 'react'
import { type GestureResponderEvent, StyleSheet, View } from 'react-native'
import { isRTL } from '../../platform/layoutDirection'
import { Text } from '../../ui/Text'
import { tc } from '../../ui/tradePalette'

/** Space at both ends of the track, for half of the thumb. */
const INSET = 14

type Props = {
  /** The label for screen readers. */
  name: string
  value: number
  onChange: (value: number) => void
  min?: number
  max?: number
  /** Marked values. */
  snaps: number[]
  /** The text below each marked value. */
  labelOf?: (snap: number) => string
  /** Only the marked values can be chosen. */
  snapOnly?: boolean
}

export function TradeSlider({
  name,
  value,
  onChange,
  min = 0,
  max = 100,
  snaps,
  labelOf,
  snapOnly = false,
}: Props) {
  const width = useRef(0)
  // Values outside the range stay at an end of the track, and an empty range gives 0 instead of a
  // division by zero.
  const shareOf = (each: number) =>
    max > min ? Math.max(0, Math.min(1, (each - min) / (max - min))) : 0
  const at = (each: number) => `${shareOf(each) * 100}%` as const

  function follow({ nativeEvent }: GestureResponderEvent) {
    // Before the first layout the width is 0, so the length is kept at 1 or more for the division
    // below.
    const length = Math.max(1, width.current - 2 * INSET)
    const share = Math.max(0, Math.min(1, (nativeEvent.locationX - INSET) / length))
    // `locationX` counts from the left, but `start` follows the layout direction, so right-to-left
    // layouts mirror the share. In an area 328 wide, a touch at 89 gives (89 - 14) / 300 = 0.25,
    // which is 25 of 0 to 100, or 75 when mirrored.
    const touched = min + (isRTL() ? 1 - share : share) * (max - min)
    const distance = (snap: number) => Math.abs(snap - touched)
    // Of two equally near marks, the earlier one in `snaps` wins. With `snapOnly`, `snaps` must
    // not be empty, because `reduce` has no initial value.
    onChange(
      snapOnly
        ? snaps.reduce((best, snap) => (distance(snap) < distance(best) ? snap : best))
        : Math.round(touched),
    )
  }

  return (
    <View
      accessible
      accessibilityRole="adjustable"
      aria-label={name}
      accessibilityValue={{ min, max, now: value }}
      onLayout={({ nativeEvent }) => {
        width.current = nativeEvent.layout.width
      }}
      onStartShouldSetResponder={() => true}
      onResponderTerminationRequest={() => false}
      onResponderGrant={follow}
      onResponderMove={follow}
      style={[styles.area, labelOf && { height: 48 }]}
    >
      <View style={styles.track}>
        <View style={[styles.line, { width: '100%', backgroundColor: tc.segTrack }]} />
        <View style={[styles.line, { width: at(value), backgroundColor: tc.btnBlue }]} />
        {snaps.map((snap) => (
          <View
            key={snap}
            style={[
              styles.mark,
              { start: at(snap), borderColor: tc.segText, backgroundColor: tc.surface },
              value >= snap && { borderColor: tc.link, backgroundColor: tc.btnBlue },
            ]}
          />
        ))}
        {labelOf &&
          snaps.map((snap) => (
            <Text
              key={snap}
              maxFontSizeMultiplier={1}
              style={[styles.label, { start: at(snap), color: tc.sub }]}
            >
              {labelOf(snap)}
            </Text>
          ))}
        <View
          style={[
            styles.thumb,
            { start: at(value), borderColor: tc.link, backgroundColor: tc.surface },
          ]}
        />
      </View>
    </View>
  )
}

/**
 * Each negative `marginStart` is half of the width, which centres the part on its value. The tops
 * put line, marks and thumb on the same middle: 13 + 2, 10.5 + 4.5 and 6 + 9 are all 15.
 */
const styles = StyleSheet.create({
  area: { height: 30, paddingHorizontal: INSET, cursor: 'pointer' },
  // Touch positions are relative to the whole area.
  track: { height: 30, pointerEvents: 'none' },
  line: { position: 'absolute', start: 0, top: 13, height: 4, borderRadius: 2 },
  mark: {
    position: 'absolute',
    top: 10.5,
    width: 9,
    height: 9,
    marginStart: -4.5,
    borderWidth: 1.5,
    borderRadius: 1.5,
    transform: [{ rotate: '45deg' }],
  },
  label: {
    position: 'absolute',
    top: 28,
    width: 40,
    marginStart: -20,
    textAlign: 'center',
    fontSize: 11,
    fontWeight: '600',
  },
  thumb: {
    position: 'absolute',
    top: 6,
    width: 18,
    height: 18,
    marginStart: -9,
    borderWidth: 3,
    borderRadius: 9,
  },
})
