/*
 * Both components just show their children and measure nothing.
 */
import { Fragment } from 'react'
import { View } from 'react-native'
import type { BelowAllElseType, KeyboardSpaceType } from './KeyboardSpace.types'

/** Browsers make room by themselves. */
export const KeyboardSpace: KeyboardSpaceType = View
/**
 * Adds no element to the layout.
 */
export const BelowAllElse: BelowAllElseType = Fragment
