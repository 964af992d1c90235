/*
 * Stores visited addresses persistently, without duplicates and capped at 20, and exposes them to
 * components through a hook.
 */
import { dropCache } from '../../platform/cache'
import { persistentValue, readStrings } from '../persistentValue'

const HIST_KEY = 'vx_browser_history'
const HISTORY_MAX = 20

const history = persistentValue(HIST_KEY, readStrings)

/** Recently opened addresses, newest first. */
export const useRecentVisits = () => history.useValue() ?? []

export async function pushHistory(url: string) {
  const address = url.trim()
  if (!address) return
  const withoutAddress = (visits: readonly string[]) => visits.filter((visit) => visit !== address)
  // Removing the address before prepending it moves a repeated visit to the front; a new one
  // pushes out the twentieth.
  await history.change((visits) => [address, ...withoutAddress(visits)].slice(0, HISTORY_MAX))
}

export async function clearHistory() {
  await history.change(() => [])
  await dropCache(HIST_KEY)
}
