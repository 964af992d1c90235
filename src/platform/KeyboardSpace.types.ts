import type { ComponentType, ReactNode } from 'react'
import type { ViewProps } from 'react-native'

/** A column whose foot rises above the keyboard. Every screen and every modal stands in one. */
export type KeyboardSpaceType = ComponentType<ViewProps>

/** Takes the rest of the app below whatever stands at its top, and tells the columns inside of it. */
export type BelowAllElseType = ComponentType<{ children: ReactNode }>
