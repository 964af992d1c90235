/*
 * Collects react-native-svg in one object, with its default export as `Svg`.
 */
import * as Library from 'react-native-svg'
import type { SvgElements } from './svgElements.types'

export const elements = { ...Library, Svg: Library.default } as SvgElements
