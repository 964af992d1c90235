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

const nothing: Tabs = { tabs: [], activeId: '', live: [] }

/** The tabs of the last visit. A site that is open already shows again where it was. */
function restore(home: string, isWanted: boolean): Tabs {
  const { tabs, activeId } = browserSession.get()
  const kept = { ...nothing, tabs }
  if (tabs.length > 0 && !isWanted) return rules.activate(kept, activeId)
  const known = tabs.find(({ url }) => dappHost(url) === dappHost(home))
  return known ? rules.activate(kept, known.id) : rules.openTab(kept, newTab(home))
}

/**
 * The tabs of one visit of the browser. `isWanted` says that somebody asked for the home page, which
 * otherwise shows only when no tab is open; `embed` is a single page outside of all that.
 */
export function useTabs(home: string, isWanted: boolean, embed: boolean) {
  const [wasOpen] = useState(() => embed || browserSession.has())
  const [state, setState] = useState<Tabs>(() =>
    embed ? rules.openTab(nothing, { ...newTab(home), id: 'embed' }) : restore(home, isWanted),
  )
  const { tabs, activeId, live } = state

  useEffect(() => {
    if (!embed) browserSession.set(tabs, activeId)
  }, [embed, tabs, activeId])

  return {
    tabs,
    live,
    /** Tabs were open before this visit. */
    wasOpen,
    active: tabs.find(({ id }) => id === activeId) ?? { id: activeId, url: home, label: '' },
    activePage: live.find(({ tabId }) => tabId === activeId),
    show: (tabId: string) => setState((now) => rules.activate(now, tabId)),
    load: (address: string) => setState((now) => rules.load(now, address)),
    open(address: string) {
      const tab = newTab(address)
      setState((now) => rules.openTab(now, tab))
    },
    close: (tabId: string) => setState((now) => rules.closeTab(now, tabId)),
    moved: (tabId: string, address: string, canGoBack: boolean) =>
      setState((now) => rules.moved(now, tabId, address, canGoBack)),
    restart: (tabId: string) => setState((now) => rules.restart(now, tabId)),
    keepOnlyActive: useCallback(() => setState(rules.onlyActive), []),
  }
}
