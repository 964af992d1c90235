export type BrowserTab = {
  id: string
  /** The latest address that the tab showed. */
  url: string
  /** Its host, or "新标签" in the language of the moment when it has none. */
  label: string
}

const SESSION_IDLE_MS = 30 * 60_000

let count = 0
let tabs: readonly BrowserTab[] = []
let activeId = ''
let leftAtMs: number | null = null

/** Keeps the tabs from one visit of the browser to the next, as long as the app runs. */
export const browserSession = {
  has: () => tabs.length > 0,
  get: () => ({ tabs, activeId }),
  /** Never gives an id twice. */
  nextId() {
    count += 1
    return `t${count}`
  },
  set(newTabs: readonly BrowserTab[], newActiveId: string) {
    tabs = newTabs
    if (newActiveId) activeId = newActiveId
  },
  reset() {
    tabs = []
    activeId = ''
  },
  /** The app left the foreground while the browser was open. */
  onBackground() {
    leftAtMs ??= Date.now()
  },
  /** Answers whether the user was away for so long that the tabs are forgotten. */
  onForeground(): boolean {
    const expired = leftAtMs !== null && Date.now() - leftAtMs > SESSION_IDLE_MS
    leftAtMs = null
    if (expired) browserSession.reset()
    return expired
  },
}
