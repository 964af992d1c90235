import AsyncStorage from '@react-native-async-storage/async-storage'
import { Chains } from '../api/wallet'
import { whenIdle } from '../platform/whenIdle'
import { applyOfficialChains } from './catalogue'

const CACHE = 'vx_official_chains_v1'

/**
 * Brings the official chain list into the catalogue: first the copy on the device, so that it is
 * there at once and offline, then the service's. Never fails; the built-in chains always work.
 */
export async function hydrateChains(): Promise<void> {
  let cached: string | null = null
  try {
    cached = await AsyncStorage.getItem(CACHE)
    if (cached) applyOfficialChains(JSON.parse(cached).chains)
  } catch {
    // An unreadable copy is replaced by the next good answer.
  }
  await whenIdle()
  try {
    const answer = await Chains.list()
    if (!Array.isArray(answer?.chains) || answer.chains.length === 0) return
    const text = JSON.stringify(answer)
    if (text === cached) return // whatever shows a chain would be drawn anew for nothing
    applyOfficialChains(answer.chains)
    AsyncStorage.setItem(CACHE, text).catch(() => {})
  } catch {
    // Offline: the catalogue keeps what it has.
  }
}
