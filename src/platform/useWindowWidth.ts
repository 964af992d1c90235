import { Platform, useWindowDimensions } from 'react-native'

/** Returns the width of the app. In browsers, it is a column in the window. */
export function useWindowWidth(): number {
  const { width } = useWindowDimensions() // Re-renders when the window changes.
  return Platform.OS === 'web' ? document.body.clientWidth : width
}
