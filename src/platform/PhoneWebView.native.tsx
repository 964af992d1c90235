import { type Ref, useImperativeHandle, useRef } from 'react'
import { StyleSheet, View } from 'react-native'
import WebView, { type WebViewProps } from 'react-native-webview'
import { useT } from '../i18n/i18n'
import { ErrorState } from '../ui/EmptyState'
import { S } from '../ui/theme'
import { handlePagePermissions } from './pagePermissions.native'

handlePagePermissions()

export type PhoneWebViewHandle = Pick<WebView, 'injectJavaScript' | 'reload' | 'goBack'>

type Props = Omit<
  WebViewProps,
  | 'injectedJavaScript'
  | 'injectedJavaScriptBeforeContentLoaded'
  | 'originWhitelist'
  | 'onShouldStartLoadWithRequest'
  | 'renderError'
> & {
  ref?: Ref<PhoneWebViewHandle>
  /** Runs in every page before the page's own scripts. It may run twice, so it must be idempotent. */
  firstScript?: string
  /** Called before every navigation. Returns whether the view may load the URL. */
  allows?(url: string, isTopFrame: boolean): boolean
}

/** The web view for all pages on phones, with workarounds for both systems. */
export function PhoneWebView({ ref, firstScript, allows, ...props }: Props) {
  const view = useRef<WebView>(null)
  useImperativeHandle(ref, () => ({
    injectJavaScript: (script) => view.current?.injectJavaScript(script),
    reload: () => view.current?.reload(),
    goBack: () => view.current?.goBack(),
  }))

  return (
    <WebView
      ref={view}
      style={styles.view}
      textZoom={100}
      injectedJavaScriptBeforeContentLoaded={firstScript}
      // Android may run the earlier script in the previous page.
      injectedJavaScript={firstScript}
      // Without this, the web view would open other URLs in the system browser before `allows` can check them.
      originWhitelist={['*']}
      onShouldStartLoadWithRequest={({ url, isTopFrame }) =>
        allows?.(url, isTopFrame !== false) ?? true
      }
      renderError={() => <NotLoaded onRetry={() => view.current?.reload()} />}
      {...props}
    />
  )
}

function NotLoaded({ onRetry }: { onRetry: () => void }) {
  const t = useT()
  return (
    <View style={[S.screen, StyleSheet.absoluteFill, styles.notLoaded]}>
      <ErrorState text={t('这个页面没有打开,请检查网络后重试。')} onRetry={onRetry} />
    </View>
  )
}

const styles = StyleSheet.create({
  view: { flex: 1, backgroundColor: 'transparent' },
  notLoaded: { justifyContent: 'center' },
})
