import AsyncStorage from '@react-native-async-storage/async-storage'
import { Linking, Share, type ShareAction } from 'react-native'
import { androidFacts } from './androidFacts.native'
import type { Links } from './links.types'
import { assertSafeUrl } from './safeUrl'
import { showSystemSheet } from './transitions'

export const openUrl: Links['openUrl'] = async (url) => {
  assertSafeUrl(url)
  await Linking.openURL(url)
}

export const openAppSettings: Links['openAppSettings'] = () => Linking.openSettings()

// iOS returns the launch URL again after the JavaScript has restarted.
const RESTARTED = 'vx_scripts_restarted'

/** Called before the JavaScript restarts. */
export const scriptsRestart = () => AsyncStorage.setItem(RESTARTED, '1')

let isLaunchUrlRead = false

export const launchUrl: Links['launchUrl'] = async () => {
  // On Android the JavaScript may keep running when the app is reopened.
  if (androidFacts) return androidFacts.takeLink()
  if (isLaunchUrlRead) return null
  isLaunchUrlRead = true
  const wasRestarted = await AsyncStorage.getItem(RESTARTED)
  await AsyncStorage.removeItem(RESTARTED)
  return wasRestarted ? null : Linking.getInitialURL()
}

export const onUrl: Links['onUrl'] = (listener) => {
  const subscription = Linking.addEventListener('url', ({ url }) => {
    androidFacts?.takeLink() // Handled here, so it must not count as the launch URL.
    listener(url)
  })
  return () => subscription.remove()
}

export const shareText: Links['shareText'] = async (text) => {
  const canceled: ShareAction = { action: Share.dismissedAction }
  // On iOS, React Native reports nothing if the user cancels in the chosen app.
  const { action } = await showSystemSheet(() => Share.share({ message: text }), canceled, {
    mayNeverEnd: true,
  })
  return action !== Share.dismissedAction
}
