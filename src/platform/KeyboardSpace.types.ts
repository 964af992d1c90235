import type { ComponentType } from 'react'
import type { ViewProps } from 'react-native'

/** A column whose foot rises above the keyboard. Every screen and every modal stands in one. */
export type KeyboardSpaceType = ComponentType<ViewProps>
