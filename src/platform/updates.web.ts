/*
 * Answers all questions about over-the-air updates from one `service` object, whose default values
 * turn them off. `system` and the two plain fields of `ota` are copied when the module loads,
 * while the functions read the object at each call.
 */
import { fake } from './fakes'
import type { FoundUpdate, Ota, System } from './updates.types'

export { buildNumber, versionName } from './appVersion'

// Browsers always load the latest code. Tests can simulate an update.
const service = fake('ota', {
  system: 'Web' as System,
  enabled: false,
  runningId: null as string | null,
  criticalIndex: 0,
  found: null as FoundUpdate | null,
  fetched: 0,
})

export const { system } = service

export const otaId = (): string | null => (service.enabled ? service.runningId : null)

export const otaShortId = (): string => otaId()?.slice(0, 8) ?? ''

export const reloadApp = async (): Promise<void> => location.reload()

export const ota: Ota = {
  enabled: service.enabled,
  criticalIndex: service.criticalIndex,
  check: async () => service.found,
  async fetch() {
    // Only counts the call; nothing is downloaded.
    service.fetched += 1
  },
}
