export type BrowserTab = {
  id: string
  /** The last address of the page. */
  url: string
  /** The host of the page, or the translated "新标签" for an empty tab. */
  label: string
}

const SESSION_IDLE_MS = 30 * 60_000

let count = 0
let tabs: readonly BrowserTab[] = []
let activeId = ''
let leftAtMs: number | null = null

/** Keeps the tabs in memory after the browser is closed. */
export const browserSession = {
  has: () => tabs.length > 0,
  get: () => ({ tabs, activeId }),
  /** Returns an ID that was never used before. */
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
  /** Called when the app goes to the background while the browser is open. */
  onBackground() {
    leftAtMs ??= Date.now()
  },
  /** Returns true if the tabs were discarded because the app was in the background for too long. */
  onForeground(): boolean {
    const expired = leftAtMs !== null && Date.now() - leftAtMs > SESSION_IDLE_MS
    leftAtMs = null
    if (expired) browserSession.reset()
    return expired
  },
}
