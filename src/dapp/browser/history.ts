import { dropCache, readCache, writeCache } from '../../platform/cache'

const HIST_KEY = 'vx_browser_history'
const HISTORY_MAX = 20

/** Addresses opened last, latest first. */
export async function loadHistory(): Promise<string[]> {
  const stored = await readCache(HIST_KEY)
  return Array.isArray(stored) ? stored.filter((url) => typeof url === 'string') : []
}

export async function pushHistory(url: string): Promise<string[]> {
  const before = await loadHistory()
  const address = url.trim()
  if (!address) return before
  const history = [address, ...before.filter((one) => one !== address)].slice(0, HISTORY_MAX)
  await writeCache(HIST_KEY, history)
  return history
}

export const clearHistory = () => dropCache(HIST_KEY)
