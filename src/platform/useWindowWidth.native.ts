/*
 * Returns the width of the window and renders the component again when it changes.
 */
import { useWindowDimensions } from 'react-native'
import type { UseWindowWidth } from './useWindowWidth.types'

export const useWindowWidth: UseWindowWidth = () => useWindowDimensions().width
