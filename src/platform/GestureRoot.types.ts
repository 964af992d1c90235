import type { ComponentType } from 'react'
import type { ViewProps } from 'react-native'

/** The app stands in this, so that the phone's gestures reach it. */
export type GestureRootType = ComponentType<ViewProps>
