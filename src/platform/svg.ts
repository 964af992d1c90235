/*
 * Exports the drawing elements one by one, so that each can be imported by name.
 */
import { elements } from './svgElements'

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
