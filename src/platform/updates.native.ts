import { reloadAppAsync } from 'expo'
import * as Updates from 'expo-updates'
import { Platform } from 'react-native'
import { scriptsRestart } from './links.native'
import type { FoundUpdate, Ota, System } from './updates.types'

export { buildNumber, versionName } from './appVersion'

export const system: System = Platform.OS === 'ios' ? 'iOS' : 'Android'

/** Returns the ID of the running update, or null if the code of the installation runs. */
export const otaId = (): string | null =>
  Updates.isEnabled && !Updates.isEmbeddedLaunch ? Updates.updateId : null

export const otaShortId = (): string => otaId()?.slice(0, 8) ?? ''

/** Restarts the JavaScript with the latest downloaded update. */
export async function reloadApp(): Promise<void> {
  await scriptsRestart().catch(() => {}) // The link that started the app may open again.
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
