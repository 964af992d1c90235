import { useImperativeHandle, useRef } from 'react'
import type { DappViewProps } from './DappView.types'
import { PhoneWebView, type PhoneWebViewHandle } from './PhoneWebView.native'

/** A page of somebody else that may ask for the wallet. */
export function DappView(props: DappViewProps) {
  const { url, firstScript, userAgentSuffix, allows, onMessage, onNavigate, onGone } = props
  const view = useRef<PhoneWebViewHandle>(null)
  useImperativeHandle(props.ref, () => ({
    inject: (script) => view.current?.injectJavaScript(script),
    reload: () => view.current?.reload(),
    goBack: () => view.current?.goBack(),
  }))

  return (
    <PhoneWebView
      ref={view}
      source={{ uri: url }}
      applicationNameForUserAgent={userAgentSuffix}
      firstScript={firstScript}
      allows={allows}
      onMessage={({ nativeEvent }) => onMessage(nativeEvent.data)}
      onNavigationStateChange={(state) => onNavigate(state.url, state.canGoBack)}
      setSupportMultipleWindows
      onOpenWindow={({ nativeEvent }) => props.onNewWindow(nativeEvent.targetUrl)}
      onRenderProcessGone={onGone}
      onContentProcessDidTerminate={onGone}
      thirdPartyCookiesEnabled
      allowsInlineMediaPlayback
      androidLayerType="hardware"
      pullToRefreshEnabled
    />
  )
}
