import { setTrustedHosts } from '../../../dapp/trustedHosts'
import { webHost } from '../../../platform/settings'
import { buildNumber, system } from '../../../platform/updates'

type VersionFile = {
  dappTrustedHosts?: unknown
  android?: {
    url?: string
    versionCode?: number
    min?: number
    version?: string
    notes?: string
    popup?: { enabled?: boolean; url?: string; force?: boolean; notes?: string; title?: string }
  }
}

export type UpdateInfo = {
  /** Whether to show the dialog at startup. */
  hasUpdate: boolean
  showPopup: boolean
  /** Whether a newer build exists, announced or not. */
  hasNewer: boolean
  force: boolean
  url: string
  notes?: string
  version?: string
}

/** Compares the version file with the running build (0: unknown build number). */
export function compareVersion({ android }: VersionFile, build: number): UpdateInfo | null {
  if (!android?.url) return null
  const offered = Number(android.versionCode) || 0
  const lowest = Number(android.min) || 0
  const popup = android.popup ?? {}
  const newer = build === 0 || offered === 0 || build < offered
  const hasUpdate = popup.enabled === true && !!popup.url && newer
  // Never force an update for an unknown build: the dialog would return after every update.
  const tooOld = build > 0 && (lowest > 0 ? build < lowest : newer)

  return {
    hasUpdate,
    showPopup: hasUpdate,
    hasNewer: offered > 0 && (build === 0 || build < offered),
    force: hasUpdate && !!popup.force && tooOld,
    url: String(popup.url || android.url),
    notes: hasUpdate ? popup.notes : android.notes || popup.notes,
    version: hasUpdate ? popup.title : android.version || popup.title,
  }
}

export async function checkForUpdate(): Promise<UpdateInfo | null> {
  try {
    const response = await fetch(`${webHost}/download/version.json?t=${Date.now()}`)
    if (!response.ok) return null
    const file = (await response.json()) as VersionFile
    if (Array.isArray(file.dappTrustedHosts)) setTrustedHosts(file.dappTrustedHosts)
    // The version file lists Android builds. The App Store and the browser update by themselves.
    return system === 'Android' ? compareVersion(file, buildNumber() ?? 0) : null
  } catch {
    return null // Retried at the next start.
  }
}
