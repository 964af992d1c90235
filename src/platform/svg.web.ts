/*
 * Offers the browser's built-in SVG elements as if they were the components of react-native-svg.
 * At run time each export is only a tag name, which React DOM turns into an element, while its
 * type carries the library's props.
 */
import type { ComponentProps, ComponentType } from 'react'
import type { ViewStyle } from 'react-native'
import type * as Library from 'react-native-svg'

/** Browsers need one style object instead of a list. */
type Svg = Omit<ComponentProps<typeof Library.Svg>, 'style'> & { style?: ViewStyle }

/**
 * The cast is unchecked: the compiler accepts a name for whatever type is asked, so the two must
 * be paired by hand.
 */
const drawn = <Element>(name: string) => name as Element

// Browsers have these elements built in.
export const Svg = drawn<ComponentType<Svg>>('svg')
export const Circle = drawn<typeof Library.Circle>('circle')
export const Ellipse = drawn<typeof Library.Ellipse>('ellipse')
export const G = drawn<typeof Library.G>('g')
export const Line = drawn<typeof Library.Line>('line')
/**
 * SVG names are case-sensitive, so the capital G has to stay.
 */
export const LinearGradient = drawn<typeof Library.LinearGradient>('linearGradient')
export const Path = drawn<typeof Library.Path>('path')
export const Polyline = drawn<typeof Library.Polyline>('polyline')
export const RadialGradient = drawn<typeof Library.RadialGradient>('radialGradient')
export const Rect = drawn<typeof Library.Rect>('rect')
export const Stop = drawn<typeof Library.Stop>('stop')
