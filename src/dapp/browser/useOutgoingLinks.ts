import { StackActions, useNavigation } from '@react-navigation/native'
import { openUrl } from '../../platform/links'
import { judge } from './navigationGuard'

/** Opens the first address that some app takes. */
export async function openOutside([first, ...others]: string[]) {
  if (!first) return // no app for any of them: the page stays as it is
  await openUrl(first).catch(() => openOutside(others))
}

/** Where the links of a page lead. */
export function useOutgoingLinks(isEmbeddedAi: boolean, openTab: (url: string) => void) {
  const navigation = useNavigation()

  /** Behind another tab or screen a page must not take its user away from that. */
  const mayLead = (isShown: boolean) => isShown && navigation.isFocused()

  /** Whether the page itself may go there; other addresses open elsewhere, for the tab that shows. */
  function allows(url: string, isTopFrame: boolean, isShown: boolean): boolean {
    const verdict = judge(url, isTopFrame, isEmbeddedAi)
    if (verdict.kind === 'load') return true
    if (!mayLead(isShown)) return false
    if (verdict.kind === 'outside') void openOutside(verdict.addresses)
    else navigation.dispatch(StackActions.push('DAppBrowser', { url: verdict.url }))
    return false
  }

  function openWindow(url: string, isShown: boolean) {
    if (isEmbeddedAi) allows(url, true, isShown)
    else if (mayLead(isShown) && /^https?:\/\//i.test(url)) openTab(url)
  }

  return { allows, openWindow }
}
