import AsyncStorage from '@react-native-async-storage/async-storage'
import { Linking, Platform, Share } from 'react-native'
import type { Links } from './links.types'
import { assertSafeUrl } from './safeUrl'

export const openUrl: Links['openUrl'] = async (url) => {
  assertSafeUrl(url)
  await Linking.openURL(url)
}

export const openAppSettings: Links['openAppSettings'] = () => Linking.openSettings()

// The system goes on answering the address that once started the app: to scripts that have been
// restarted, and on Android also to an app that it had ended and brings back.
const RESTARTED = 'vx_scripts_restarted'
const FOLLOWED = 'vx_launch_followed'

/** The scripts are about to start anew. */
export const scriptsRestart = () => AsyncStorage.setItem(RESTARTED, '1')

let launchAnswered = false

export const launchUrl: Links['launchUrl'] = async () => {
  if (launchAnswered) return null
  launchAnswered = true
  const url = await Linking.getInitialURL()
  const restarted = await AsyncStorage.getItem(RESTARTED)
  await AsyncStorage.removeItem(RESTARTED)
  if (restarted || Platform.OS === 'ios') return restarted ? null : url
  const followed = await AsyncStorage.getItem(FOLLOWED)
  await AsyncStorage.setItem(FOLLOWED, url ?? '')
  return url === followed ? null : url
}

export const onUrl: Links['onUrl'] = (listener) => {
  const subscription = Linking.addEventListener('url', ({ url }) => listener(url))
  return () => subscription.remove()
}

export const shareText: Links['shareText'] = async (text) => {
  const { action } = await Share.share({ message: text })
  return action !== Share.dismissedAction
}
