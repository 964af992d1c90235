import { memo } from 'react'
import type { ColorValue } from 'react-native'
import { isRTL } from '../platform/layoutDirection'
import { Circle, Path, Svg } from '../platform/svg'
import { type IconDrawing, iconDrawings } from './iconDrawings'
import { theme } from './theme'

export type IconName = keyof typeof iconDrawings

type Props = {
  /** Unknown names, for example from menus, show a dot. */
  name: IconName | (string & {})
  size?: number
  color?: ColorValue
  strokeWidth?: number
  /** Only "like" and "verified" have a filled form. */
  filled?: boolean
}

/** Icons to mirror in right-to-left layouts. */
const turned: Record<string, IconName | undefined> = {
  'chevron-left': 'chevron-right',
  'chevron-right': 'chevron-left',
}

/** In a full row, texts shrink instead of the icon. */
const whole = { flexShrink: 0 }

/** Memoised, because rows render often. */
export const Icon = memo(function Icon({
  name,
  size = 22,
  color = theme.color.text,
  strokeWidth = 2,
  filled = false,
}: Props) {
  const drawn = (isRTL() && turned[name]) || name
  const found = Object.hasOwn(iconDrawings, drawn) ? iconDrawings[drawn as IconName] : undefined
  const drawing: IconDrawing | undefined = typeof found === 'string' ? { lines: found } : found
  const shapeFilled = drawing?.fill === 'always' || (drawing?.fill === 'optional' && filled)
  const line = { strokeWidth, strokeLinecap: 'round', strokeLinejoin: 'round' } as const

  return (
    <Svg width={size} height={size} viewBox="0 0 24 24" fill="none" style={whole}>
      {drawing?.shape && (
        <Path d={drawing.shape} stroke={color} fill={shapeFilled ? color : 'none'} {...line} />
      )}
      {drawing?.lines && <Path d={drawing.lines} stroke={shapeFilled ? '#fff' : color} {...line} />}
      {drawing?.solid && <Path d={drawing.solid} fill={color} />}
      {!drawing && <Circle cx={12} cy={12} r={2} fill={color} />}
    </Svg>
  )
})
