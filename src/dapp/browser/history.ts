import AsyncStorage from '@react-native-async-storage/async-storage'

const HIST_KEY = 'vx_browser_history'
const HISTORY_MAX = 20

/** Addresses opened last, latest first. */
export async function loadHistory(): Promise<string[]> {
  try {
    const stored = JSON.parse((await AsyncStorage.getItem(HIST_KEY)) ?? '[]')
    return Array.isArray(stored) ? stored.filter((url) => typeof url === 'string') : []
  } catch {
    return [] // the next visit writes a good list
  }
}

export async function pushHistory(url: string): Promise<string[]> {
  const before = await loadHistory()
  const address = url.trim()
  if (!address) return before
  const history = [address, ...before.filter((one) => one !== address)].slice(0, HISTORY_MAX)
  await AsyncStorage.setItem(HIST_KEY, JSON.stringify(history)).catch(() => {}) // only a comfort
  return history
}

export async function clearHistory(): Promise<void> {
  await AsyncStorage.removeItem(HIST_KEY).catch(() => {}) // only a comfort
}
