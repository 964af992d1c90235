/*
 * Opens links from a page and hands those that belong to the app to the listeners in one shared
 * set. The launch URL does not pass through that set: it is answered once per page load, by a
 * flag. Sharing falls back to the clipboard.
 */
import { setStringAsync } from 'expo-clipboard'
import { translated } from '../i18n/i18n'
import { isAppPath } from '../links/linkKinds'
import { Alert } from './alert'
import type { Links } from './links.types'
import { assertSafeUrl } from './safeUrl'

const listeners = new Set<(url: string) => void>()

/** URLs that a phone would open in this app. */
function opensThisApp(url: URL): boolean {
  if (url.protocol === 'zelvian:' || url.protocol === 'korrimo:') return true
  // Both must hold: a path of the app on another origin opens in a new tab.
  return url.origin === location.origin && isAppPath(url.pathname)
}

export const openUrl: Links['openUrl'] = async (url) => {
  assertSafeUrl(url)
  // The check comes first, so a refused URL reaches neither the listeners nor a new tab.
  if (opensThisApp(new URL(url))) {
    for (const listener of listeners) listener(url)
  } else {
    window.open(url, '_blank', 'noopener,noreferrer')
  }
}

export const openAppSettings: Links['openAppSettings'] = async () => {
  throw new Error('Browsers have no settings page for an app')
}

let launchAnswered = false

export const launchUrl: Links['launchUrl'] = async () => {
  if (launchAnswered) return null
  launchAnswered = true
  // The URL stays in the address bar, so it must not count again after a reload.
  const [visit] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[]
  // Going back or forward gives null too, as its type is 'back_forward'.
  return visit?.type === 'navigate' ? location.href : null
}

export const onUrl: Links['onUrl'] = (listener) => {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

export const shareText: Links['shareText'] = async (text) => {
  if (navigator.share) return navigator.share({ text })
  await setStringAsync(text)
  Alert.alert(translated('已复制'), translated('此浏览器不能直接分享,内容已复制,可粘贴发送。'))
}
