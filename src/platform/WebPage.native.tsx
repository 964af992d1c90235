/*
 * Shows a web page on phones. Web, `about`, `blob` and `data` addresses load in the view; others
 * never do, but those of the top frame go to `openUrl`.
 */
import { openUrl } from './links'
import { PhoneWebView } from './PhoneWebView.native'
import type { WebPageType } from './WebPage.types'

export const WebPage: WebPageType = ({ url }) => (
  <PhoneWebView
    source={{ uri: url }}
    allows={(address, isTopFrame) => {
      if (/^(https?|about|blob|data):/i.test(address)) return true
      // For links to other apps, such as a bank's.
      if (isTopFrame) openUrl(address).catch(() => {})
      return false
    }}
    allowsInlineMediaPlayback
  />
)
