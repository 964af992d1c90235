import { View, type ViewProps } from 'react-native'
import { isRTL } from './layoutDirection'

/** Only browsers know this property. It tells every "start" and "end" below which side it means. */
const direction = { dir: isRTL() ? 'rtl' : 'ltr' } as ViewProps

/**
 * The app stands in this. A browser hands its gestures to every element, and the phones' system for them is a
 * large part to load.
 */
export const GestureRoot = (props: ViewProps) => <View {...direction} {...props} />
