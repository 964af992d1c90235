import { useImperativeHandle, useRef } from 'react'
import WebView from 'react-native-webview'
import { isOwnOrigin } from './isOwnOrigin'
import type { ServicePageType } from './ServicePage.types'
import { webHost } from './settings'

const home = JSON.stringify(new URL(webHost).origin)

export const ServicePage: ServicePageType = ({ ref, url, globals, ...props }) => {
  const view = useRef<WebView>(null)
  useImperativeHandle(ref, () => ({ goBack: () => view.current?.goBack() }))

  return (
    <WebView
      ref={view}
      source={{ uri: url }}
      style={{ flex: 1, backgroundColor: 'transparent' }}
      applicationNameForUserAgent="VexleyApp"
      cacheEnabled={false}
      // Where no back key is, a swipe leads back within the page.
      allowsBackForwardNavigationGestures
      injectedJavaScriptBeforeContentLoaded={`if(location.origin===${home})Object.assign(window,${JSON.stringify(globals)});true`}
      // The view hands what this list excludes to the system unseen; `allows` judges everything.
      originWhitelist={['*']}
      // A link that asks for a window of its own is judged like any other.
      setSupportMultipleWindows={false}
      onShouldStartLoadWithRequest={(request) =>
        request.isTopFrame === false || props.allows(request.url)
      }
      onMessage={({ nativeEvent }) => {
        if (isOwnOrigin(nativeEvent.url, webHost)) props.onMessage(nativeEvent.data)
      }}
      onLoadEnd={props.onShown}
      onError={props.onFailed}
      onHttpError={props.onFailed}
    />
  )
}
