import WebView from 'react-native-webview'
import type { WebPageType } from './WebPage.types'

export const WebPage: WebPageType = ({ url }) => (
  <WebView
    source={{ uri: url }}
    javaScriptEnabled
    domStorageEnabled
    allowsInlineMediaPlayback
    style={{ flex: 1, backgroundColor: 'transparent' }}
  />
)
