import { StackActions, useNavigation } from '@react-navigation/native'
import { useRef } from 'react'
import { fmtT, useT } from '../../i18n/i18n'
import { openUrl } from '../../platform/links'
import { assertSafeUrl } from '../../platform/safeUrl'
import { askToConfirm } from '../../ui/dialogs'
import { dappHost } from '../catalogue'
import type { RequestThrottle } from '../requests/requestThrottle'
import type { BrowserTab } from './browserSession'
import { decideNavigation } from './navigationGuard'

const MAX_SHOWN_LENGTH = 100
const MIN_INTERVAL_MS = 500

/** Opens the first address that an installed app supports. */
export async function openOutside([first, ...others]: string[]) {
  if (!first) return // no app supports any of them
  await openUrl(first).catch(() => openOutside(others))
}

/** Handles links that leave the page. */
export function useOutgoingLinks(
  isEmbeddedAi: boolean,
  activeTab: BrowserTab,
  throttle: RequestThrottle,
  openTab: (url: string) => void,
) {
  const t = useT()
  const navigation = useNavigation()
  const isAsking = useRef(false)
  const openedAt = useRef(0)

  /**
   * Asks before another app opens. Pages can open links without a tap, and our own deep links may take
   * effect immediately.
   */
  async function askToLeave(address: string) {
    try {
      assertSafeUrl(address)
    } catch {
      return // ignore unsafe links
    }
    if (isAsking.current || throttle.isIgnored(activeTab.id)) return
    isAsking.current = true
    const title = fmtT(t('{site} 想打开这个链接'), { site: dappHost(activeTab.url) })
    const agreed = await askToConfirm(title, address.slice(0, MAX_SHOWN_LENGTH), t('打开'))
    isAsking.current = false
    throttle.recordAnswer(activeTab.id, agreed)
    if (agreed) void openOutside([address])
  }

  /** Ignores pages behind another tab or screen. */
  const mayOpen = (isShown: boolean) => isShown && navigation.isFocused()

  /**
   * Returns whether the page may load the address itself. Otherwise opens it elsewhere, if the tab is
   * active.
   */
  function allows(url: string, isTopFrame: boolean, isShown: boolean): boolean {
    const verdict = decideNavigation(url, isTopFrame, isEmbeddedAi)
    if (verdict.kind === 'load') return true
    if (!mayOpen(isShown)) return false
    if (verdict.kind === 'ask') void askToLeave(url)
    else if (verdict.kind === 'outside') void openOutside(verdict.addresses)
    else navigation.dispatch(StackActions.push('DAppBrowser', { url: verdict.url }))
    return false
  }

  function openWindow(url: string, isShown: boolean) {
    if (isEmbeddedAi) return void allows(url, true, isShown)
    // Opens one tab only, because a page could open many at once.
    const isAllowed = Date.now() - openedAt.current > MIN_INTERVAL_MS
    if (!isAllowed || !mayOpen(isShown) || !/^https?:\/\//i.test(url)) return
    openedAt.current = Date.now()
    openTab(url)
  }

  return { allows, openWindow }
}
