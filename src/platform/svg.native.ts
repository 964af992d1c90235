/*
 * Gives the app the drawing elements of react-native-svg under their own names, with the library's
 * default export as `Svg`.
 */
import * as Library from 'react-native-svg'
import type { SvgElements } from './svg.types'

const elements = { ...Library, Svg: Library.default } as SvgElements

export const {
  Circle,
  Ellipse,
  G,
  Line,
  LinearGradient,
  Path,
  Polyline,
  RadialGradient,
  Rect,
  Stop,
  Svg,
} = elements
