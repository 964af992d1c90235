import { StackActions, useNavigation } from '@react-navigation/native'
import { useRef } from 'react'
import { fmtT, useT } from '../../i18n/i18n'
import { openUrl } from '../../platform/links'
import { assertSafeUrl } from '../../platform/safeUrl'
import { askToConfirm } from '../../ui/dialogs'
import { dappHost } from '../catalogue'
import type { RequestThrottle } from '../requests/requestThrottle'
import type { BrowserTab } from './browserSession'
import { judge } from './navigationGuard'

const MAX_SHOWN_LENGTH = 100
const ONE_TAP_MS = 500

/** Opens the first address that some app takes. */
export async function openOutside([first, ...others]: string[]) {
  if (!first) return // no app for any of them: the page stays as it is
  await openUrl(first).catch(() => openOutside(others))
}

/** Where the links of a page lead. `shown` is the tab that shows. */
export function useOutgoingLinks(
  isEmbeddedAi: boolean,
  shown: BrowserTab,
  throttle: RequestThrottle,
  openTab: (url: string) => void,
) {
  const t = useT()
  const navigation = useNavigation()
  const isAsking = useRef(false)
  const openedAt = useRef(0)

  /** Pages need no tap for it, and some links do something here at once, such as entering a live room. */
  async function askToLeave(address: string) {
    try {
      assertSafeUrl(address)
    } catch {
      return // the page stays as it is
    }
    if (isAsking.current || throttle.isOver(shown.id)) return
    isAsking.current = true
    const title = fmtT(t('{site} 想打开这个链接'), { site: dappHost(shown.url) })
    const agreed = await askToConfirm(title, address.slice(0, MAX_SHOWN_LENGTH), t('打开'))
    isAsking.current = false
    throttle.heard(shown.id, agreed)
    if (agreed) void openOutside([address])
  }

  /** Behind another tab or screen a page must not take its user away from that. */
  const mayLead = (isShown: boolean) => isShown && navigation.isFocused()

  /** Whether the page itself may go there; other addresses open elsewhere, for the tab that shows. */
  function allows(url: string, isTopFrame: boolean, isShown: boolean): boolean {
    const verdict = judge(url, isTopFrame, isEmbeddedAi)
    if (verdict.kind === 'load') return true
    if (!mayLead(isShown)) return false
    if (verdict.kind === 'ask') void askToLeave(url)
    else if (verdict.kind === 'outside') void openOutside(verdict.addresses)
    else navigation.dispatch(StackActions.push('DAppBrowser', { url: verdict.url }))
    return false
  }

  function openWindow(url: string, isShown: boolean) {
    if (isEmbeddedAi) return void allows(url, true, isShown)
    // A page can ask for many at once, before the first one shows.
    const isFirst = Date.now() - openedAt.current > ONE_TAP_MS
    if (!isFirst || !mayLead(isShown) || !/^https?:\/\//i.test(url)) return
    openedAt.current = Date.now()
    openTab(url)
  }

  return { allows, openWindow }
}
