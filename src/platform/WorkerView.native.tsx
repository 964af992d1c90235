import { useEffect, useImperativeHandle, useRef } from 'react'
import { StyleSheet } from 'react-native'
import WebView from 'react-native-webview'
import { isOwnOrigin } from './isOwnOrigin'
import type { WorkerViewProps } from './WorkerView.types'

const RELOAD_AFTER_MS = 5_000

/** A page that works unseen. Nothing it keeps in the view outlives it. */
export function WorkerView({ ref, url, firstScript, onMessage, onGone }: WorkerViewProps) {
  const view = useRef<WebView>(null)
  const reload = useRef<ReturnType<typeof setTimeout>>(undefined)
  useImperativeHandle(ref, () => ({
    inject: (script) => view.current?.injectJavaScript(script),
  }))
  useEffect(() => () => clearTimeout(reload.current), [])

  const reloadSoon = () => {
    clearTimeout(reload.current)
    reload.current = setTimeout(onGone, RELOAD_AFTER_MS)
  }

  return (
    <WebView
      ref={view}
      source={{ uri: url }}
      style={styles.view}
      javaScriptEnabled
      domStorageEnabled
      incognito
      cacheEnabled={false}
      injectedJavaScriptBeforeContentLoaded={firstScript}
      // The view hands what this list excludes to the system's browser; the next line just refuses.
      originWhitelist={['*']}
      onShouldStartLoadWithRequest={(request) => isOwnOrigin(request.url, url)}
      onMessage={({ nativeEvent }) => {
        if (!nativeEvent.url || isOwnOrigin(nativeEvent.url, url)) onMessage(nativeEvent.data)
      }}
      onError={reloadSoon}
      onHttpError={reloadSoon}
      onRenderProcessGone={onGone}
      onContentProcessDidTerminate={onGone}
    />
  )
}

const styles = StyleSheet.create({
  view: { flex: 1, opacity: 0.01, backgroundColor: 'transparent' },
})
