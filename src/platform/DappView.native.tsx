import { useImperativeHandle, useRef } from 'react'
import WebView from 'react-native-webview'
import type { DappViewProps } from './DappView.types'

/** A page of somebody else that may ask for the wallet. */
export function DappView(props: DappViewProps) {
  const { url, firstScript, userAgentSuffix, allows, onMessage, onNavigate, onGone } = props
  const view = useRef<WebView>(null)
  useImperativeHandle(props.ref, () => ({
    inject: (script) => view.current?.injectJavaScript(script),
    reload: () => view.current?.reload(),
    goBack: () => view.current?.goBack(),
  }))

  return (
    <WebView
      ref={view}
      source={{ uri: url }}
      style={{ flex: 1 }}
      applicationNameForUserAgent={userAgentSuffix}
      injectedJavaScriptBeforeContentLoaded={firstScript}
      // Android may run the first one in the page before. A second run changes nothing.
      injectedJavaScript={firstScript}
      // The view hands what this list excludes to the system unseen; `allows` judges everything.
      originWhitelist={['*']}
      onShouldStartLoadWithRequest={(request) => allows(request.url, request.isTopFrame !== false)}
      onMessage={({ nativeEvent }) => onMessage(nativeEvent.data)}
      onNavigationStateChange={(state) => onNavigate(state.url, state.canGoBack)}
      setSupportMultipleWindows
      onOpenWindow={({ nativeEvent }) => props.onNewWindow(nativeEvent.targetUrl)}
      onRenderProcessGone={onGone}
      onContentProcessDidTerminate={onGone}
      thirdPartyCookiesEnabled
      allowsInlineMediaPlayback
      androidLayerType="hardware"
      textZoom={100}
      pullToRefreshEnabled
    />
  )
}
