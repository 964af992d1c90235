import { useImperativeHandle, useRef, useState } from 'react'
import type { DappViewProps } from './DappView.types'
import { LoadingLine } from './LoadingLine'
import { originOf } from './originOf'
import { PhoneWebView, type PhoneWebViewHandle } from './PhoneWebView.native'

/** A page of somebody else that may ask for the wallet. */
export function DappView(props: DappViewProps) {
  const { url, firstScript, userAgentSuffix, allows, onMessage, onNavigate, onGone } = props
  const view = useRef<PhoneWebViewHandle>(null)
  /** Where the page went from the address that the app gave it. */
  const [moved, setMoved] = useState({ from: url, to: url })
  const [progress, setProgress] = useState(0)
  useImperativeHandle(props.ref, () => ({
    inject(script, origin) {
      // The page cannot change what `location` is.
      const guarded = origin && `if(location.origin===${JSON.stringify(origin)}){${script}}true`
      view.current?.injectJavaScript(guarded || script)
    },
    reload: () => view.current?.reload(),
    goBack: () => view.current?.goBack(),
  }))

  return (
    <>
      <PhoneWebView
        ref={view}
        source={{ uri: url }}
        applicationNameForUserAgent={userAgentSuffix}
        firstScript={firstScript(moved.from === url ? moved.to : url)}
        allows={allows}
        onMessage={({ nativeEvent }) => onMessage(nativeEvent.data, originOf(nativeEvent.url))}
        onNavigationStateChange={(state) => {
          setMoved({ from: url, to: state.url })
          onNavigate(state.url, state.canGoBack)
        }}
        setSupportMultipleWindows
        onOpenWindow={({ nativeEvent }) => props.onNewWindow(nativeEvent.targetUrl)}
        onRenderProcessGone={onGone}
        onContentProcessDidTerminate={onGone}
        thirdPartyCookiesEnabled
        allowsInlineMediaPlayback
        androidLayerType="hardware"
        pullToRefreshEnabled
        onLoadStart={() => setProgress(0)}
        onLoadProgress={({ nativeEvent }) => setProgress(nativeEvent.progress)}
        onLoadEnd={() => setProgress(1)}
      />
      <LoadingLine progress={progress} />
    </>
  )
}
