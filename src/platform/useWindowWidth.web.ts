import { useWindowDimensions } from 'react-native'
import type { UseWindowWidth } from './useWindowWidth.types'

export const useWindowWidth: UseWindowWidth = () => {
  useWindowDimensions() // draws again when the window changes
  return document.body.clientWidth
}
