import { useEffect } from 'react'
import { create } from 'zustand'
import { dropCache, readCache, writeCache } from '../../platform/cache'

const HIST_KEY = 'vx_browser_history'
const HISTORY_MAX = 20

/** Null until the stored ones have been read. */
const useHistory = create<{ visits: readonly string[] | null }>()(() => ({ visits: null }))

async function loadHistory(): Promise<readonly string[]> {
  const stored = useHistory.getState().visits ?? (await readCache(HIST_KEY))
  const visits = Array.isArray(stored) ? stored.filter((url) => typeof url === 'string') : []
  useHistory.setState({ visits })
  return visits
}

/** Addresses opened last, latest first. */
export function useRecentVisits(): readonly string[] {
  useEffect(() => void loadHistory(), [])
  return useHistory(({ visits }) => visits) ?? []
}

export async function pushHistory(url: string) {
  const address = url.trim()
  if (!address) return
  const others = (await loadHistory()).filter((one) => one !== address)
  const visits = [address, ...others].slice(0, HISTORY_MAX)
  useHistory.setState({ visits })
  await writeCache(HIST_KEY, visits)
}

export async function clearHistory() {
  useHistory.setState({ visits: [] })
  await dropCache(HIST_KEY)
}
