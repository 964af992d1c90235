import { Linking, Share } from 'react-native'
import type { Links } from './links.types'
import { assertSafeUrl } from './safeUrl'

export const openUrl: Links['openUrl'] = async (url) => {
  assertSafeUrl(url)
  await Linking.openURL(url)
}

export const openAppSettings: Links['openAppSettings'] = () => Linking.openSettings()

let launchAnswered = false

export const launchUrl: Links['launchUrl'] = async () => {
  if (launchAnswered) return null
  launchAnswered = true
  return Linking.getInitialURL()
}

export const onUrl: Links['onUrl'] = (listener) => {
  const subscription = Linking.addEventListener('url', ({ url }) => listener(url))
  return () => subscription.remove()
}

export const shareText: Links['shareText'] = async (text) => {
  const { action } = await Share.share({ message: text })
  return action !== Share.dismissedAction
}
