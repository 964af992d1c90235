import { useImperativeHandle, useRef, useState } from 'react'
import { Platform } from 'react-native'
import type { DappViewProps } from './DappView.types'
import { originOf } from './originOf'
import { PhoneWebView, type PhoneWebViewHandle } from './PhoneWebView.native'
import { ProgressBar } from './ProgressBar'

type Place = { url: string; canGoBack: boolean }

/** Shows a DApp, which may send requests to the wallet. */
export function DappView(props: DappViewProps) {
  const { url, firstScript, userAgentSuffix, allows, onMessage, onNavigate, onGone } = props
  const view = useRef<PhoneWebViewHandle>(null)
  /** Where the page went, or wants to go, from the address that the app gave it. */
  const [moved, setMoved] = useState({ from: url, to: url })
  const latest = moved.from === url ? moved.to : url
  /**
   * Where an iPhone's page wants to go. It may stay, and must not take that name; or another site shows in
   * its place, and must not keep the old one.
   */
  const wanted = useRef('')
  /** The site whose name stands above: the one that shows, or where the app itself leads. */
  const named = useRef({ url, site: originOf(url) })
  if (named.current.url !== url) named.current = { url, site: originOf(url) }
  function head({ url: address, canGoBack }: Place) {
    wanted.current = address
    if (originOf(address) !== named.current.site) onNavigate('', canGoBack)
  }
  function arrive({ url: address, canGoBack }: Place) {
    wanted.current = ''
    named.current.site = originOf(address)
    onNavigate(address, canGoBack)
  }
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
        firstScript={firstScript(latest)}
        allows={allows}
        onMessage={({ nativeEvent }) => {
          const origin = originOf(nativeEvent.url)
          // The first script of a page speaks at once.
          if (wanted.current && originOf(wanted.current) === origin) arrive(nativeEvent)
          onMessage(nativeEvent.data, origin)
        }}
        onNavigationStateChange={(state) => setMoved({ from: url, to: state.url })}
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
          if (Platform.OS === 'ios') head(nativeEvent)
          else arrive(nativeEvent)
        }}
        onLoad={({ nativeEvent }) => {
          // Meanwhile the view calls the page by where it wants to go. On Android that counts as loaded even
          // when the page has changed its mind.
          if (Platform.OS === 'ios' && !nativeEvent.loading) arrive(nativeEvent)
        }}
        onLoadProgress={({ nativeEvent }) => {
          setProgress(nativeEvent.progress)
          if (Platform.OS !== 'ios') return
          // The first of these may come before the page has left: then it is named once more, until the next.
          if (nativeEvent.loading) head(nativeEvent)
          else if (wanted.current) arrive(nativeEvent) // it stayed
        }}
        onLoadEnd={() => setProgress(1)}
      />
      <ProgressBar progress={progress} />
    </>
  )
}
