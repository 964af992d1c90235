import { useImperativeHandle, useRef, useState } from 'react'
import { Platform, StyleSheet } from 'react-native'
import { checkUserAgent, KEY_PAGE_WARNING } from './outdatedWebView'
import { PhoneWebView, type PhoneWebViewHandle } from './PhoneWebView.native'
import type { WorkerViewProps } from './WorkerView.types'

// The key pages are part of the app, so that the service can't change the code that holds the keys.
const texts: Record<WorkerViewProps['page'], () => string> = {
  threshold: () => require('../../dist/phoneWorkers/threshold.json'),
  privateKey: () => require('../../dist/phoneWorkers/privateKey.json'),
}

/** Runs even if the web view is too old for the page's own scripts. */
const REPORT_USER_AGENT = "window.ReactNativeWebView.postMessage('agent ' + navigator.userAgent)"

/** A hidden page. Its storage is deleted when it ends. */
export function WorkerView({ ref, page, url, firstScript, onMessage, onGone }: WorkerViewProps) {
  const view = useRef<PhoneWebViewHandle>(null)
  useImperativeHandle(ref, () => ({
    inject: (script) => view.current?.injectJavaScript(script),
  }))
  const [source] = useState(() => ({
    html: texts[page]().replace(
      '<head>',
      () => `<head><script>${REPORT_USER_AGENT}</script><script>${firstScript}</script>`,
    ),
    baseUrl: url,
  }))

  // iOS also asks before loading the page itself. Anything else would come from the service.
  const isLoaded = useRef(Platform.OS !== 'ios')
  const allows = (address: string) => {
    if (address === 'about:blank') return true
    const isText = !isLoaded.current
    isLoaded.current = true
    return isText
  }

  return (
    <PhoneWebView
      ref={view}
      source={source}
      style={styles.view}
      // On Android this would delete the cookies and the cache of all web views.
      incognito={Platform.OS === 'ios'}
      cacheEnabled={false}
      allows={allows}
      onMessage={({ nativeEvent: { data } }) =>
        data.startsWith('agent ') ? checkUserAgent(data, KEY_PAGE_WARNING) : onMessage(data)
      }
      onRenderProcessGone={onGone}
      onContentProcessDidTerminate={onGone}
    />
  )
}

const styles = StyleSheet.create({
  view: { flex: 1, opacity: 0.01, backgroundColor: 'transparent' },
})
