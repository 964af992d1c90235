import { Platform, type TextStyle } from 'react-native'

/** Lets a field of several lines begin with one and grow with its text: phones do so by themselves. */
export const autoGrow =
  Platform.OS === 'web' ? ({ fieldSizing: 'content' } as TextStyle) : undefined
