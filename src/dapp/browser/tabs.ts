import { dappHost } from '../catalogue'
import type { BrowserTab } from './browserSession'

/** A tab with a loaded web view. */
type LivePage = {
  tabId: string
  /** The address that the web view was opened with. The page may have navigated since. */
  source: string
  /** Increases to replace the web view. */
  generation: number
  canGoBack: boolean
  /** Whether the platform doesn't report the page's address. */
  isAddressUnknown?: boolean
}

export type Tabs = {
  tabs: readonly BrowserTab[]
  activeId: string
  /** The least recently used one comes first. */
  live: readonly LivePage[]
}

/** Limits the memory use. Other tabs keep their address and reload when shown. */
const MAX_LIVE_WEBVIEWS = 3

const isBlank = (url: string) => url === '' || url === 'about:blank'

/** Activates a tab. Its page only reloads if `load` contains an address. */
export function activate(state: Tabs, tabId: string, load?: string): Tabs {
  const known = state.live.find((page) => page.tabId === tabId)
  const tab = state.tabs.find(({ id }) => id === tabId)
  const source = load ?? known?.source ?? tab?.url ?? ''
  const page: LivePage = {
    canGoBack: false,
    ...known,
    tabId,
    source,
    // Setting the same address again wouldn't reload the web view.
    generation: (known?.generation ?? 0) + (load !== undefined && load === known?.source ? 1 : 0),
  }
  const live = [...state.live.filter((other) => other !== known), page].slice(-MAX_LIVE_WEBVIEWS)
  return { ...state, live, activeId: tabId }
}

/** Loads an address in the active tab. */
export const load = (state: Tabs, url: string): Tabs =>
  activate(withAddress(state, state.activeId, url), state.activeId, url)

export const openTab = (state: Tabs, tab: BrowserTab): Tabs =>
  activate({ ...state, tabs: [...state.tabs, tab] }, tab.id, tab.url)

/** Closes a tab that isn't the last one. */
export function closeTab(state: Tabs, tabId: string): Tabs {
  const tabs = state.tabs.filter(({ id }) => id !== tabId)
  const live = state.live.filter((page) => page.tabId !== tabId)
  const rest = { ...state, tabs, live }
  const last = tabs.at(-1)
  return tabId === state.activeId && last ? activate(rest, last.id) : rest
}

function withAddress(state: Tabs, tabId: string, url: string): Tabs {
  if (isBlank(url)) return state
  const tabs = state.tabs.map((tab) =>
    tab.id === tabId ? { ...tab, url, label: dappHost(url) || tab.label } : tab,
  )
  return { ...state, tabs }
}

const withPage = (state: Tabs, tabId: string, change: (page: LivePage) => LivePage): Tabs => ({
  ...state,
  live: state.live.map((page) => (page.tabId === tabId ? change(page) : page)),
})

/** Called when a page has navigated. */
export const navigated = (state: Tabs, tabId: string, url: string, canGoBack: boolean): Tabs =>
  withPage(withAddress(state, tabId, url), tabId, (page) => ({
    ...page,
    canGoBack,
    isAddressUnknown: url === '',
  }))

/** Replaces the web view after a crash, and loads its last address. */
export function restart(state: Tabs, tabId: string): Tabs {
  const url = state.tabs.find(({ id }) => id === tabId)?.url
  return withPage(state, tabId, ({ source, generation }) => ({
    tabId,
    source: url || source,
    generation: generation + 1,
    canGoBack: false,
  }))
}

export const onlyActive = ({ tabs, activeId, live }: Tabs): Tabs => ({
  tabs: tabs.filter(({ id }) => id === activeId),
  activeId,
  live: live.filter(({ tabId }) => tabId === activeId),
})
