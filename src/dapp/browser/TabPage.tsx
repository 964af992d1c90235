/*
 * Hosts the web view of one tab and ties it to a message channel. Messages from the page go into
 * the channel, which hands back requests and injects the responses. Requests of a hidden tab wait
 * in a queue until the tab is active. Each navigation is reported to the channel first, then to
 * the parent.
 */
import { type Ref, useEffect, useImperativeHandle, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { versionName } from '../../platform/appVersion'
import { DappView } from '../../platform/DappView'
import type { DappViewHandle } from '../../platform/DappView.types'
import { originOf } from '../../platform/originOf'
import { checkUserAgent } from '../../platform/outdatedWebView'
import type { ProviderRequest, RequestingPage } from '../protocol'
import { createPageChannel } from './pageChannel'
import { tokenScript } from './pageScripts'

export type TabPageHandle = DappViewHandle & {
  /** Sends all unconfirmed responses again. */
  flush(): void
}

type Props = {
  ref: Ref<TabPageHandle>
  id: string
  url: string
  isActive: boolean
  firstScript(url: string): string
  sessionToken: string | null
  allows(url: string, isTopFrame: boolean): boolean
  onRequest(page: RequestingPage, request: ProviderRequest): void
  onNavigate(url: string, canGoBack: boolean): void
  onNewWindow(url: string): void
  onGone(): void
}

/** The page of one tab. It stays loaded while another tab is active. */
export function TabPage({ ref, id, url, isActive, sessionToken, ...props }: Props) {
  const view = useRef<DappViewHandle>(null)
  const latest = useRef({ isActive, ...props })
  // Refreshed on every render, because the channel is created once and its callbacks would
  // otherwise keep the props of the first render.
  latest.current = { isActive, ...props }

  /** Requests of a hidden page. They are handled when its tab becomes active. */
  const queued = useRef<[RequestingPage, ProviderRequest][]>([])
  // The state initializer runs once per mount, so pending responses survive re-renders. A later
  // change of the tab ID would not reach the channel.
  const [channel] = useState(() =>
    createPageChannel({
      tab: id,
      // Does nothing while no view is mounted; the channel's repeats cover a response lost this
      // way.
      inject: (script, origin) => view.current?.inject(script, origin),
      onRequest(page, request) {
        if (latest.current.isActive) latest.current.onRequest(page, request)
        else queued.current.push([page, request])
      },
      onUserAgent: checkUserAgent,
    }),
  )
  // The close function is the effect's cleanup, so unmounting stops the repeat timers and aborts
  // the signals of open requests.
  useEffect(() => channel.close, [channel])
  useEffect(() => {
    if (!isActive) return
    // Emptying the queue before the loop ensures that no request is handled twice. They run in
    // order of arrival.
    for (const [page, request] of queued.current.splice(0)) latest.current.onRequest(page, request)
  }, [isActive])

  useImperativeHandle(ref, () => ({
    inject: (script, origin) => view.current?.inject(script, origin),
    reload: () => view.current?.reload(),
    goBack: () => view.current?.goBack(),
    flush: channel.flush,
  }))

  // Yields no script without a session token, so callers must handle an empty result.
  const signIn = (address: string) => sessionToken && tokenScript(address, sessionToken)

  return (
    <View
      style={[StyleSheet.absoluteFill, !isActive && styles.behind]}
      pointerEvents={isActive ? 'auto' : 'none'}
      aria-hidden={!isActive}
      importantForAccessibility={isActive ? 'auto' : 'no-hide-descendants'}
    >
      <DappView
        ref={view}
        url={url}
        firstScript={(address) => props.firstScript(address) + (signIn(address) ?? '')}
        userAgentSuffix={`Zelvian/${versionName()} (android)`}
        allows={props.allows}
        onMessage={channel.receive}
        onNavigate={(address, canGoBack) => {
          // Must come before the parent is told, since it closes documents of other origins and
          // releases requests that the new page sent early.
          if (address) channel.onNavigate(originOf(address))
          // Sign in again, because on phones the page may have received the script of the previous one.
          const script = signIn(address)
          if (script) view.current?.inject(script, originOf(address))
          props.onNavigate(address, canGoBack)
        }}
        onNewWindow={props.onNewWindow}
        onGone={props.onGone}
      />
    </View>
  )
}

/**
 * Hidden by opacity instead of being unmounted, which would discard the page's state.
 */
const styles = StyleSheet.create({ behind: { opacity: 0, zIndex: -1 } })
