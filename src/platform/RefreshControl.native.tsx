/*
 * Phones use React Native's own control, checked against the shared type.
 */
import { RefreshControl as System } from 'react-native'
import type { RefreshControlType } from './RefreshControl.types'

export const RefreshControl: RefreshControlType = System
