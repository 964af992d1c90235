import { View } from 'react-native'
import type { KeyboardSpaceType } from './KeyboardSpace.types'

/** Browsers make room by themselves. */
export const KeyboardSpace: KeyboardSpaceType = View
