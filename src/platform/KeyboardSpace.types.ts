import type { ComponentType } from 'react'
import type { ViewProps } from 'react-native'

/** A column whose foot rises above the keyboard. */
export type KeyboardSpaceType = ComponentType<ViewProps>
