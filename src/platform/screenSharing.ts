import { Platform } from 'react-native'

const isWeb = Platform.OS === 'web'
const isAndroid = Platform.OS === 'android'

/**
 * What this device can share: its screen, and the sound of its apps. iOS needs a separate broadcast
 * extension, which does not exist yet. Browsers ask the user what to share.
 */
export const screenSharing = {
  screen: isWeb ? !!navigator.mediaDevices?.getDisplayMedia : isAndroid,
  sound: isWeb || (isAndroid && Number(Platform.Version) >= 29),
}
