import AsyncStorage from '@react-native-async-storage/async-storage'
import { Linking, Share } from 'react-native'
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

/** Doesn't wait for the user: on iOS, React Native reports nothing after "Cancel" in the chosen app. */
export const shareText: Links['shareText'] = (text) =>
  showSystemSheet(async () => void Share.share({ message: text }).catch(() => {}), undefined)
