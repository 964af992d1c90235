import { reloadAppAsync } from 'expo'
import * as Updates from 'expo-updates'
import { Platform } from 'react-native'
import { scriptsRestart } from './links.native'
import type { FoundUpdate, Ota, System } from './updates.types'

export { buildNumber, versionName } from './appVersion'

export const system: System = Platform.OS === 'ios' ? 'iOS' : 'Android'

/** The running update, or null while the code that came with the installation runs. */
export const otaId = (): string | null =>
  Updates.isEnabled && !Updates.isEmbeddedLaunch ? Updates.updateId : null

export const otaShortId = (): string => otaId()?.slice(0, 8) ?? ''

/** Starts the app's scripts again, with the newest code that has been fetched. */
export async function reloadApp(): Promise<void> {
  await scriptsRestart().catch(() => {}) // an old link may open once more
  await (Updates.isEnabled ? Updates.reloadAsync() : reloadAppAsync())
}

type WithExtra = { extra?: { expoClient?: { extra?: { otaCriticalIndex?: unknown } } } }

function criticalIndexOf(manifest: unknown): number {
  const index = Number(
    (manifest as WithExtra | undefined)?.extra?.expoClient?.extra?.otaCriticalIndex,
  )
  return Number.isFinite(index) ? index : 0
}

export const ota: Ota = {
  enabled: Updates.isEnabled,
  criticalIndex: criticalIndexOf(Updates.manifest),
  async check(): Promise<FoundUpdate | null> {
    const found = await Updates.checkForUpdateAsync()
    return found.isAvailable ? { criticalIndex: criticalIndexOf(found.manifest) } : null
  },
  async fetch() {
    await Updates.fetchUpdateAsync()
  },
}
