import { useImperativeHandle, useRef, useState } from 'react'
import { Platform, StyleSheet } from 'react-native'
import { checkUserAgent, KEYS_SUFFER } from './outdatedWebView'
import { PhoneWebView, type PhoneWebViewHandle } from './PhoneWebView.native'
import type { WorkerViewProps } from './WorkerView.types'

// They come with the app, so that the service cannot change the code that holds the keys.
const texts: Record<WorkerViewProps['page'], () => string> = {
  threshold: () => require('../../dist/phoneWorkers/threshold.json'),
  privateKey: () => require('../../dist/phoneWorkers/privateKey.json'),
}

/** Runs also where the page itself is too new for the system to read. */
const TELL_AGENT = "window.ReactNativeWebView.postMessage('agent ' + navigator.userAgent)"

/** A page that works unseen. Nothing it keeps outlives it. */
export function WorkerView({ ref, page, url, firstScript, onMessage, onGone }: WorkerViewProps) {
  const view = useRef<PhoneWebViewHandle>(null)
  useImperativeHandle(ref, () => ({
    inject: (script) => view.current?.injectJavaScript(script),
  }))
  const [source] = useState(() => ({
    html: texts[page]().replace(
      '<head>',
      () => `<head><script>${TELL_AGENT}</script><script>${firstScript}</script>`,
    ),
    baseUrl: url,
  }))

  // iPhones ask before they load the text too. Whatever else loaded would come from the service.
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
      // On Android it would empty the cookies and the cache of all views.
      incognito={Platform.OS === 'ios'}
      cacheEnabled={false}
      allows={allows}
      onMessage={({ nativeEvent: { data } }) =>
        data.startsWith('agent ') ? checkUserAgent(data, KEYS_SUFFER) : onMessage(data)
      }
      onRenderProcessGone={onGone}
      onContentProcessDidTerminate={onGone}
    />
  )
}

const styles = StyleSheet.create({
  view: { flex: 1, opacity: 0.01, backgroundColor: 'transparent' },
})
