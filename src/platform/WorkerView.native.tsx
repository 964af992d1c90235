import { useEffect, useImperativeHandle, useRef } from 'react'
import { Platform, StyleSheet } from 'react-native'
import { isOwnOrigin } from './isOwnOrigin'
import { PhoneWebView, type PhoneWebViewHandle } from './PhoneWebView.native'
import type { WorkerViewProps } from './WorkerView.types'

const RELOAD_AFTER_MS = 5_000

/** A page that works unseen. Nothing it keeps outlives it. */
export function WorkerView({ ref, url, firstScript, onMessage, onGone }: WorkerViewProps) {
  const view = useRef<PhoneWebViewHandle>(null)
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
    <PhoneWebView
      ref={view}
      source={{ uri: url }}
      style={styles.view}
      // On Android it would empty the cookies and the cache of all views.
      incognito={Platform.OS === 'ios'}
      cacheEnabled={false}
      firstScript={firstScript}
      allows={(address) => isOwnOrigin(address, url)}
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
