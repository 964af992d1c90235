import AsyncStorage from '@react-native-async-storage/async-storage'
import { AppState } from 'react-native'
import { create } from 'zustand'
import { BASE } from '../../api/transport'
import { whenIdle } from '../../platform/whenIdle'
import type { ClientConfig, MinSend } from './defaults'
import { mergeConfig } from './mergeConfig'

export { type ClientConfig, DEFAULT_CLIENT_CONFIG, type MinSend } from './defaults'

const CACHE = 'zl_client_config_v1'
const TIMEOUT_MS = 8000

/** The remote configuration. */
export const useClientConfig = create<{ cfg: ClientConfig; version: number }>()(() => ({
  cfg: mergeConfig(),
  version: 0,
}))

/**
 * Returns the current configuration. Components use `useClientConfig` to render again after a
 * change.
 */
export const cc = (): ClientConfig => useClientConfig.getState().cfg

let etag: string | null = null
let fetching: Promise<void> | null = null
let followsForeground = false

function apply(config: unknown, version: unknown) {
  useClientConfig.setState({ cfg: mergeConfig(config), version: Number(version) || 0 })
}

/** Loads the stored copy, then asks the service. Never fails. */
export async function hydrateClientConfig(): Promise<void> {
  try {
    const cached = JSON.parse((await AsyncStorage.getItem(CACHE)) ?? 'null')
    if (cached) {
      apply(cached.config, cached.version)
      etag = cached.etag ?? null
    }
  } catch {
    // The next response replaces an unreadable copy.
  }
  if (!followsForeground) {
    followsForeground = true
    AppState.addEventListener('change', (state) => {
      if (state === 'active') void refreshClientConfig()
    })
  }
  await whenIdle()
  await refreshClientConfig()
}

/** Fetches the configuration, at most once at a time. Never fails: the last one stays. */
export function refreshClientConfig(): Promise<void> {
  fetching ??= fetchConfig()
    .catch(() => {})
    .finally(() => {
      fetching = null
    })
  return fetching
}

async function fetchConfig(): Promise<void> {
  const abort = new AbortController()
  const timer = setTimeout(() => abort.abort(), TIMEOUT_MS)
  try {
    const response = await fetch(`${BASE}/v1/consumer/client-config`, {
      headers: etag ? { 'if-none-match': etag } : {},
      signal: abort.signal,
    })
    if (!response.ok) return // also for 304, which means no change
    const answer = await response.json()
    if (!answer?.ok || typeof answer.config !== 'object' || answer.config === null) return

    etag = response.headers.get('etag')
    const { config, version } = answer
    apply(config, version)
    await AsyncStorage.setItem(CACHE, JSON.stringify({ config, version, etag }))
  } finally {
    clearTimeout(timer)
  }
}

const entry = <Value>(table: Record<string, Value>, key: string): Value | undefined =>
  Object.hasOwn(table, key) ? table[key] : undefined

/**
 * Only for the history. Use `spenderName` where the user relies on the name: it ignores the
 * service's list.
 */
export function knownSpenderName(address?: string | null): string | null {
  return entry(cc().knownSpenders, address?.toLowerCase() ?? '') ?? null
}

/** A host of the list, or any subdomain of one. */
export function isTrustedHost(host?: string | null): boolean {
  const name = host?.toLowerCase()
  if (!name) return false
  return cc().trustedHosts.some((trusted) => name === trusted || name.endsWith(`.${trusted}`))
}

export const isUnlimited = (units: bigint): boolean =>
  units >= 2n ** BigInt(cc().approvalRules.unlimitedMinPow2)

/** Also returns true for bridged tokens, such as "USDC.e" and "axlUSDC". */
export function isStableSymbol(symbol?: string | null): boolean {
  const coin = (symbol ?? '')
    .toUpperCase()
    .replace(/\.E$/, '')
    .replace(/^(BRIDGED|AXL)/, '')
  return coin !== '' && cc().stablecoins.includes(coin)
}

/** Returns the minimum amount of a transfer, or null. */
export function minSend(chain: string, isNative: boolean): MinSend | null {
  const rule = entry(cc().minSend, chain)
  if (!rule || (rule.nativeOnly && !isNative)) return null
  return { min: rule.min, symbol: rule.symbol, reason: rule.reason }
}
