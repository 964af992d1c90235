/*
 * Allows sound from Android 10 on, which is API level 29.
 */
import { Platform } from 'react-native'
import type { CanShareSound } from './deviceSound.types'

const isAndroid10 = Platform.OS === 'android' && Number(Platform.Version) >= 29
export const canShareSound: CanShareSound = isAndroid10
