import type { ComponentType } from 'react'
import type { RefreshControlProps } from 'react-native'

/** Pulling a list down loads it again. For the `refreshControl` of scrolling views. */
export type RefreshControlType = ComponentType<RefreshControlProps>
