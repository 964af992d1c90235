import { Platform, type TextStyle } from 'react-native'

/** Makes a multiline field grow with its text in browsers. Phones do this by themselves. */
export const autoGrow =
  Platform.OS === 'web' ? ({ fieldSizing: 'content' } as TextStyle) : undefined
