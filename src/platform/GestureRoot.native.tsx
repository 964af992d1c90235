/*
 * Passes the gesture library's root view on directly, without a wrapper.
 */
import { GestureHandlerRootView } from 'react-native-gesture-handler'
import type { GestureRootType } from './GestureRoot.types'

export const GestureRoot: GestureRootType = GestureHandlerRootView
