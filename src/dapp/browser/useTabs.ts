import { useCallback, useEffect, useState } from 'react'
import { translated } from '../../i18n/i18n'
import { dappHost } from '../catalogue'
import { browserSession } from './browserSession'
import type { Tabs } from './tabs'
import * as rules from './tabs'

const newTab = (url: string) => ({
  id: browserSession.nextId(),
  url,
  label: dappHost(url) || translated('新标签'),
})

const NO_TABS: Tabs = { tabs: [], activeId: '', live: [] }

/**
 * Restores the tabs of the last session. Activates an open tab of the requested site, or opens a new
 * one.
 */
function restore(home: string, isRequested: boolean): Tabs {
  const { tabs, activeId } = browserSession.get()
  const kept = { ...NO_TABS, tabs }
  if (tabs.length > 0 && !isRequested) return rules.activate(kept, activeId)
  const known = tabs.find(({ url }) => dappHost(url) === dappHost(home))
  return known ? rules.activate(kept, known.id) : rules.openTab(kept, newTab(home))
}

/**
 * Manages the browser's tabs. With `isRequested`, the home page opens even if there are tabs. With
 * `embed`, there is a single page, which isn't stored.
 */
export function useTabs(home: string, isRequested: boolean, embed: boolean) {
  const [wasOpen] = useState(() => embed || browserSession.has())
  const [state, setState] = useState<Tabs>(() =>
    embed ? rules.openTab(NO_TABS, { ...newTab(home), id: 'embed' }) : restore(home, isRequested),
  )
  const { tabs, activeId, live } = state

  useEffect(() => {
    if (!embed) browserSession.set(tabs, activeId)
  }, [embed, tabs, activeId])

  return {
    tabs,
    live,
    /** Whether there were tabs when the browser opened. */
    wasOpen,
    active: tabs.find(({ id }) => id === activeId) ?? { id: activeId, url: home, label: '' },
    activePage: live.find(({ tabId }) => tabId === activeId),
    show: (tabId: string) => setState((state) => rules.activate(state, tabId)),
    load: (address: string) => setState((state) => rules.load(state, address)),
    open(address: string) {
      const tab = newTab(address)
      setState((state) => rules.openTab(state, tab))
    },
    close: (tabId: string) => setState((state) => rules.closeTab(state, tabId)),
    moved: (tabId: string, address: string, canGoBack: boolean) =>
      setState((state) => rules.navigated(state, tabId, address, canGoBack)),
    restart: (tabId: string) => setState((state) => rules.restart(state, tabId)),
    keepOnlyActive: useCallback(() => setState(rules.onlyActive), []),
  }
}
