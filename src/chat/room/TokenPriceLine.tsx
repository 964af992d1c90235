/*
 * Draws a series of prices as a small line, hidden from screen readers.
 */
import { type ColorValue, View } from 'react-native'
import { Polyline, Svg } from '../../platform/svg'
import { pricePoints } from './tokenFigures'

type Props = { data: readonly number[]; color: ColorValue; w?: number; h?: number }

export function TokenPriceLine({ data, color, w = 46, h = 24 }: Props) {
  // One point makes no line. The empty box has the same size, so the layout around it does not
  // shift when data arrives.
  if (data.length < 2) return <View style={{ width: w, height: h }} />
  return (
    <Svg width={w} height={h} aria-hidden>
      <Polyline
        points={pricePoints(data, w, h)}
        fill="none"
        stroke={color}
        strokeWidth={1.6}
        strokeLinejoin="round"
        strokeLinecap="round"
      />
    </Svg>
  )
}
