import { View, type ViewProps } from 'react-native'
import { isRTL } from './layoutDirection'

/** Sets the direction for "start" and "end" styles. Only browsers have this property. */
const direction = { dir: isRTL() ? 'rtl' : 'ltr' } as ViewProps

/**
 * Wraps the app. Browsers deliver gestures to all elements by themselves, so they don't need to load the
 * large gesture library.
 */
export const GestureRoot = (props: ViewProps) => <View {...direction} {...props} />
