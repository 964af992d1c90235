import { Platform } from 'react-native'

const isWeb = Platform.OS === 'web'
const isAndroid = Platform.OS === 'android'

/**
 * What this device can show others of itself, and whether the sounds of its apps go along. An iPhone needs a
 * program of its own for it, which is not built. A browser asks what to share.
 */
export const screenSharing = {
  screen: isWeb ? !!navigator.mediaDevices?.getDisplayMedia : isAndroid,
  sound: isWeb || (isAndroid && Number(Platform.Version) >= 29),
}
