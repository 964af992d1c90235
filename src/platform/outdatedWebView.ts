import { translated } from '../i18n/i18n'
import { Alert } from './alert'
import { openUrl } from './links'

const MIN_WEBVIEW_CHROME = 90
const STORE_PAGE = 'details?id=com.google.android.webview'
const STORE_SITE = 'https://play.google.com/store/apps'

const PAGE_WARNING =
  '你手机的「Android System WebView」版本较旧,部分页面可能显示不全。请在应用商店更新「Android System WebView」和「Chrome」后重试。'
export const KEY_PAGE_WARNING =
  '你手机的「Android System WebView」版本太旧,无法创建钱包,也无法付款。请在应用商店更新「Android System WebView」和「Chrome」后重试。'

let wasShown = false

/** Asks the user, once per start, to update a web view that is too old for the key pages. */
export function checkUserAgent(userAgent: string, suffering = PAGE_WARNING) {
  const version = Number(/Chrome\/(\d+)/.exec(userAgent)?.[1] ?? MIN_WEBVIEW_CHROME)
  if (version >= MIN_WEBVIEW_CHROME || wasShown) return
  wasShown = true
  Alert.alert(translated('系统组件版本过低'), translated(suffering), [
    { text: translated('我知道了') },
    { text: translated('去更新'), onPress: () => void openStore() },
  ])
}

const openStore = () =>
  openUrl(`market://${STORE_PAGE}`)
    .catch(() => openUrl(`${STORE_SITE}/${STORE_PAGE}`))
    .catch(() => {}) // Neither a store nor a browser can open it. The message said what to do.
