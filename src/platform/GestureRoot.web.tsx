import { View, type ViewProps } from 'react-native'
import type { GestureRootType } from './GestureRoot.types'
import { isRTL } from './layoutDirection'

/** Only browsers know this property. It tells every "start" and "end" below which side it means. */
const direction = { dir: isRTL() ? 'rtl' : 'ltr' } as ViewProps

/** A browser hands its gestures to every element, and the phones' system is a large part to load. */
export const GestureRoot: GestureRootType = (props) => <View {...direction} {...props} />
