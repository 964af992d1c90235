import { Platform } from 'react-native'
import type { ScreenSharing } from './screenSharing.types'

const isAndroid = Platform.OS === 'android'

/** An iPhone needs a program of its own for it, which is not built. */
export const screenSharing: ScreenSharing = {
  screen: isAndroid,
  sound: isAndroid && Number(Platform.Version) >= 29,
}
