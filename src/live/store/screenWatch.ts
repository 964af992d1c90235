/*
 * Keeps this device registered as a viewer of one shared screen and uploads snapshots of it when
 * the service asks. Beginning a watch ends the previous one, registers, and then repeats the
 * registration every 30 seconds until endScreenWatch. Replies to the registration and its renewals
 * carry the request for a snapshot. The current watch is held in module variables, so there is one
 * at a time.
 */
import { ApiError } from '../../api/ApiError'
import { Live } from '../../api/live'
import { getToken, LIVE_BASE } from '../../api/transport'
import { discardFile } from '../../platform/discardFile'
import { uploadFile } from '../../platform/uploadFile'
import { getLiveVoice } from '../voice/voiceEngine'

type ScreenWatchRegistration = { code: string; shareId: number; uid: number }

const RENEWAL_INTERVAL_MS = 30_000
/** Time until the first frame of the share has arrived. */
const FIRST_SNAPSHOT_MS = 4000

/**
 * Compared by identity: watching the same share again creates a new object, which makes replies to
 * the old one recognizable as outdated.
 */
let watch: ScreenWatchRegistration | null = null
let renewals: ReturnType<typeof setInterval> | undefined
let firstSnapshot: ReturnType<typeof setTimeout> | undefined
let isUploading = false

/** Registers this device as a viewer of a shared screen. The number of viewers is limited. */
export async function beginScreenWatch(
  code: string,
  shareId: number,
  uid: number,
): Promise<'ok' | 'full' | 'error'> {
  endScreenWatch()
  const registration = { code, shareId, uid }
  // Set before the request, so that a call of endScreenWatch during the wait shows up in the
  // comparison below.
  watch = registration
  try {
    const { active, snapper } = await Live.screenWatch(code, { on: true, shareId })
    // The request to unregister may have overtaken this registration, so it is sent again if the
    // service counts the viewer as active.
    if (watch !== registration) {
      // The viewer has closed the screen meanwhile.
      if (active) unregister(registration)
      return 'error'
    }
    if (!active) {
      watch = null
      return 'error'
    }
    if (snapper)
      firstSnapshot = setTimeout(() => void uploadSnapshot(registration), FIRST_SNAPSHOT_MS)
    renewals = setInterval(() => void renewRegistration(registration), RENEWAL_INTERVAL_MS)
    return 'ok'
  } catch (error) {
    // A newer watch may have replaced this one during the request and must not be cleared.
    if (watch === registration) watch = null
    const isFull = error instanceof ApiError && error.errKey === 'live.screen.err.full'
    return isFull ? 'full' : 'error'
  }
}

export function endScreenWatch(): void {
  clearInterval(renewals)
  clearTimeout(firstSnapshot)
  if (watch) unregister(watch)
  watch = null
}

function unregister({ code, shareId }: ScreenWatchRegistration) {
  Live.screenWatch(code, { on: false, shareId }).catch(() => {}) // it also expires by itself
}

async function renewRegistration(registration: ScreenWatchRegistration) {
  try {
    const { active, snapper } = await Live.screenWatch(registration.code, {
      on: true,
      shareId: registration.shareId,
    })
    if (active && snapper && watch === registration) void uploadSnapshot(registration)
  } catch {
    // The next interval tries renewals.
  }
}

/** Uploads a screenshot for moderation, which the service requests from a few viewers. */
async function uploadSnapshot({ code, uid }: ScreenWatchRegistration) {
  // A request that comes during an upload is skipped, not queued.
  if (isUploading) return
  isUploading = true
  // Collects each file as soon as it exists, so that the screenshot is discarded even if making
  // the smaller copy or uploading it fails.
  const files: string[] = []
  try {
    const picture = await getLiveVoice().snapshotScreen(uid)
    if (!picture) return
    files.push(picture)
    const smaller = await downscale(picture)
    files.push(smaller)
    const token = await getToken()
    await uploadFile(
      `${LIVE_BASE}/v1/live/rooms/${encodeURIComponent(code)}/screen/snap`,
      smaller,
      { 'content-type': 'image/jpeg', ...(token ? { Authorization: `Bearer ${token}` } : {}) },
    )
  } catch {
    // The service soon requests another one.
  } finally {
    for (const file of files) discardFile(file)
    isUploading = false
  }
}

async function downscale(uri: string): Promise<string> {
  // Loaded on demand, as only viewers who are asked for a snapshot need it.
  const { changePicture } = await import('../../chat/compose/pictures')
  return (await changePicture(uri, (picture) => picture.resize({ height: 720 }), 0.6)).uri
}
