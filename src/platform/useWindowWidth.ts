import { Platform, useWindowDimensions } from 'react-native'

/** How wide the app is. In a browser that is its column, not the window. */
export function useWindowWidth(): number {
  const { width } = useWindowDimensions() // draws again when the window changes
  return Platform.OS === 'web' ? document.body.clientWidth : width
}
