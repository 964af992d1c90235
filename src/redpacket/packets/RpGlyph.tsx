/*
 * Draws the icon in a fixed 24-unit square, so `size` scales shapes and line widths together, and
 * one colour serves the outlines and the filled dot.
 */
import { Circle, Path, Rect, Svg } from '../../platform/svg'

/** The red-packet sign: an envelope with its seal. */
export function RpGlyph({ size = 22, color = '#fff' }: { size?: number; color?: string }) {
  const stroke = { stroke: color, strokeWidth: 1.8, fill: 'none' }
  return (
    <Svg width={size} height={size} viewBox="0 0 24 24">
      <Rect x={4} y={3} width={16} height={18} rx={3} {...stroke} />
      <Path d="M4 9c3 2.93 13 2.93 16 0" strokeLinecap="round" {...stroke} />
      <Circle cx={12} cy={11.5} r={1.8} fill={color} />
    </Svg>
  )
}
