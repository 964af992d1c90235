import { useImperativeHandle, useRef, useState } from 'react'
import { Platform } from 'react-native'
import type { DappViewProps } from './DappView.types'
import { originOf } from './originOf'
import { PhoneWebView, type PhoneWebViewHandle } from './PhoneWebView.native'
import { ProgressBar } from './ProgressBar'

type Navigation = { url: string; canGoBack: boolean }

/** Shows a DApp, which may send requests to the wallet. */
export function DappView(props: DappViewProps) {
  const { url, firstScript, userAgentSuffix, allows, onMessage, onNavigate, onGone } = props
  const view = useRef<PhoneWebViewHandle>(null)
  /** The latest navigation of the page, starting from the URL that the app opened. */
  const [navigation, setNavigation] = useState({ from: url, to: url })
  const latest = navigation.from === url ? navigation.to : url
  /**
   * On iOS, the URL of a navigation that may still be cancelled. Until it is certain, the app must
   * show neither the new nor the old site.
   */
  const pendingUrl = useRef('')
  /** The site whose name the app displays: the visible one, or the one that the app itself opens. */
  const shown = useRef({ url, site: originOf(url) })
  if (shown.current.url !== url) shown.current = { url, site: originOf(url) }
  function startNavigation({ url: newUrl, canGoBack }: Navigation) {
    pendingUrl.current = newUrl
    if (originOf(newUrl) !== shown.current.site) onNavigate('', canGoBack)
  }
  function finishNavigation({ url: newUrl, canGoBack }: Navigation) {
    pendingUrl.current = ''
    shown.current.site = originOf(newUrl)
    onNavigate(newUrl, canGoBack)
  }
  const [progress, setProgress] = useState(0)
  useImperativeHandle(props.ref, () => ({
    inject(script, origin) {
      // Pages can't redefine `location`.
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
        firstScript={firstScript(latest)}
        allows={allows}
        onMessage={({ nativeEvent }) => {
          const origin = originOf(nativeEvent.url)
          // A message from the new site proves that its page has loaded.
          if (pendingUrl.current && originOf(pendingUrl.current) === origin)
            finishNavigation(nativeEvent)
          onMessage(nativeEvent.data, origin)
        }}
        onNavigationStateChange={(state) => setNavigation({ from: url, to: state.url })}
        setSupportMultipleWindows
        onOpenWindow={({ nativeEvent }) => props.onNewWindow(nativeEvent.targetUrl)}
        onRenderProcessGone={onGone}
        onContentProcessDidTerminate={onGone}
        thirdPartyCookiesEnabled
        allowsInlineMediaPlayback
        androidLayerType="hardware"
        pullToRefreshEnabled
        onLoadStart={({ nativeEvent }) => {
          setProgress(0)
          if (Platform.OS === 'ios') startNavigation(nativeEvent)
          else finishNavigation(nativeEvent)
        }}
        onLoad={({ nativeEvent }) => {
          // While the next page loads, iOS already reports its URL. Android also reports cancelled
          // navigations.
          if (Platform.OS === 'ios' && !nativeEvent.loading) finishNavigation(nativeEvent)
        }}
        onLoadProgress={({ nativeEvent }) => {
          setProgress(nativeEvent.progress)
          if (Platform.OS !== 'ios') return
          // The first event can still have the URL of the previous page. The next one corrects it.
          if (nativeEvent.loading) startNavigation(nativeEvent)
          else if (pendingUrl.current) finishNavigation(nativeEvent) // the navigation was cancelled
        }}
        onLoadEnd={() => setProgress(1)}
      />
      <ProgressBar progress={progress} />
    </>
  )
}
