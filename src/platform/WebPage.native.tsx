import { openUrl } from './links'
import { PhoneWebView } from './PhoneWebView.native'
import type { WebPageType } from './WebPage.types'

export const WebPage: WebPageType = ({ url }) => (
  <PhoneWebView
    source={{ uri: url }}
    allows={(address, isTopFrame) => {
      if (/^(https?|about|blob|data):/i.test(address)) return true
      // A bank's own app, for example.
      if (isTopFrame) openUrl(address).catch(() => {})
      return false
    }}
    allowsInlineMediaPlayback
  />
)
