import type { ComponentProps, ComponentType } from 'react'
import type { ViewStyle } from 'react-native'
import type * as Library from 'react-native-svg'

/** A browser takes the style as it is: one object, whose names mean the same there. */
type Svg = ComponentType<
  Omit<ComponentProps<typeof Library.default>, 'style'> & { style?: ViewStyle }
>

export type SvgElements = Omit<typeof Library, 'default' | 'Svg'> & { Svg: Svg }
