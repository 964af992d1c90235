import AsyncStorage from '@react-native-async-storage/async-storage'
import { Chains } from '../api/wallet'
import { whenIdle } from '../platform/whenIdle'
import { applyOfficialChains } from './catalogue'

const CACHE = 'vx_official_chains_v1'

/**
 * Loads the official chain list, first from the cache and then from the service. Never throws: the built-in
 * chains always work.
 */
export async function hydrateChains(): Promise<void> {
  let cached: string | null = null
  try {
    cached = await AsyncStorage.getItem(CACHE)
    if (cached) applyOfficialChains(JSON.parse(cached).chains)
  } catch {
    // The next response replaces a damaged cache.
  }
  await whenIdle()
  try {
    const answer = await Chains.list()
    if (!Array.isArray(answer?.chains) || answer.chains.length === 0) return
    const text = JSON.stringify(answer)
    if (text === cached) return // avoids rendering everything that shows a chain
    applyOfficialChains(answer.chains)
    AsyncStorage.setItem(CACHE, text).catch(() => {})
  } catch {
    // Offline: the current list stays.
  }
}
