import type { SvgElements } from './svgElements.types'

/** A browser draws these itself. */
export const elements = {
  Circle: 'circle',
  Ellipse: 'ellipse',
  G: 'g',
  Line: 'line',
  LinearGradient: 'linearGradient',
  Path: 'path',
  Polyline: 'polyline',
  RadialGradient: 'radialGradient',
  Rect: 'rect',
  Stop: 'stop',
  Svg: 'svg',
} as unknown as SvgElements
