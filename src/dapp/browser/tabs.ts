import { dappHost } from '../catalogue'
import type { BrowserTab } from './browserSession'

/** A tab that has a web view. */
type LivePage = {
  tabId: string
  /** The address that the app gave the web view; the page may have moved on since. */
  source: string
  /** Grows when a fresh web view has to take the old one's place. */
  generation: number
  canGoBack: boolean
  /** Nobody knows which site shows. */
  isUnnamed?: boolean
}

export type Tabs = {
  tabs: readonly BrowserTab[]
  activeId: string
  /** Least recently shown first. */
  live: readonly LivePage[]
}

/** More would take the phone's memory. The others keep their address and load again when shown. */
const MAX_LIVE_WEBVIEWS = 3

const isBlank = (url: string) => url === '' || url === 'about:blank'

/** Shows a tab. Its page stays as it was, unless there is an address to load. */
export function activate(state: Tabs, tabId: string, load?: string): Tabs {
  const known = state.live.find((page) => page.tabId === tabId)
  const tab = state.tabs.find(({ id }) => id === tabId)
  const source = load ?? known?.source ?? tab?.url ?? ''
  const page: LivePage = {
    canGoBack: false,
    ...known,
    tabId,
    source,
    // A web view that is given the address it already has would not load it again.
    generation: (known?.generation ?? 0) + (load !== undefined && load === known?.source ? 1 : 0),
  }
  const live = [...state.live.filter((other) => other !== known), page].slice(-MAX_LIVE_WEBVIEWS)
  return { ...state, live, activeId: tabId }
}

/** Loads an address in the tab that shows. */
export const load = (state: Tabs, url: string): Tabs =>
  activate(withAddress(state, state.activeId, url), state.activeId, url)

export const openTab = (state: Tabs, tab: BrowserTab): Tabs =>
  activate({ ...state, tabs: [...state.tabs, tab] }, tab.id, tab.url)

/** There must be another tab. */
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

/** The page of a tab went to another address by itself. */
export const moved = (state: Tabs, tabId: string, url: string, canGoBack: boolean): Tabs =>
  withPage(withAddress(state, tabId, url), tabId, (page) => ({
    ...page,
    canGoBack,
    isUnnamed: url === '',
  }))

/** The system ended the page: a fresh web view loads what the tab showed last. */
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
