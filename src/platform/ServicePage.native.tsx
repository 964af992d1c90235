/*
 * Shows a page of the service in the phone web view and links it with the app. The globals go in
 * through a script before the page's own, the caller decides about navigations of the top frame,
 * and messages come back only from the service's origin.
 */
import { useImperativeHandle, useRef } from 'react'
import { isOwnOrigin } from './isOwnOrigin'
import { PhoneWebView, type PhoneWebViewHandle } from './PhoneWebView.native'
import type { ServicePageType } from './ServicePage.types'
import { webHost } from './settings'

/**
 * Already quoted, so that it can stand in the script as a literal. `origin` has no path or
 * trailing slash, like `location.origin`.
 */
const home = JSON.stringify(new URL(webHost).origin)

export const ServicePage: ServicePageType = ({ ref, url, globals, ...props }) => {
  const view = useRef<PhoneWebViewHandle>(null)
  useImperativeHandle(ref, () => ({ goBack: () => view.current?.goBack() }))

  return (
    <PhoneWebView
      ref={view}
      source={{ uri: url }}
      applicationNameForUserAgent="VexleyApp"
      cacheEnabled={false}
      // Only iOS needs this gesture: Android has a back key.
      allowsBackForwardNavigationGestures
      firstScript={`if(location.origin===${home})Object.assign(window,${JSON.stringify(globals)});true`}
      // Links with a new window are checked like all others.
      setSupportMultipleWindows={false}
      allows={(address, isTopFrame) => !isTopFrame || props.allows(address)}
      onMessage={({ nativeEvent }) => {
        // The view can show pages of other origins too, and they could post messages as well.
        if (isOwnOrigin(nativeEvent.url, webHost)) props.onMessage(nativeEvent.data)
      }}
      onLoadEnd={props.onShown}
      onError={props.onFailed}
      onHttpError={props.onFailed}
    />
  )
}
