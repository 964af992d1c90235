import { ApiError } from '../../api/ApiError'
import { Live } from '../../api/live'
import { getToken, LIVE_BASE } from '../../api/transport'
import { discardFile } from '../../platform/discardFile'
import { uploadFile } from '../../platform/uploadFile'
import { getLiveVoice } from '../voice/voiceEngine'

type ScreenWatchRegistration = { code: string; shareId: number; uid: number }

const AGAIN_MS = 30_000
/** Until the first picture of the share is surely there. */
const FIRST_SNAPSHOT_MS = 4000

let watch: ScreenWatchRegistration | null = null
let again: ReturnType<typeof setInterval> | undefined
let firstSnapshot: ReturnType<typeof setTimeout> | undefined
let isUploading = false

/** Tells the service that I watch a shared screen. It admits a limited number of viewers. */
export async function beginScreenWatch(
  code: string,
  shareId: number,
  uid: number,
): Promise<'ok' | 'full' | 'error'> {
  endScreenWatch()
  const mine = { code, shareId, uid }
  watch = mine
  try {
    const { active, snapper } = await Live.screenWatch(code, { on: true, shareId })
    if (watch !== mine) {
      // Closed again before the answer came: that place is free for somebody else.
      if (active) tellGone(mine)
      return 'error'
    }
    if (!active) {
      watch = null
      return 'error'
    }
    if (snapper) firstSnapshot = setTimeout(() => void uploadSnapshot(mine), FIRST_SNAPSHOT_MS)
    again = setInterval(() => void registerAgain(mine), AGAIN_MS)
    return 'ok'
  } catch (error) {
    if (watch === mine) watch = null
    const isFull = error instanceof ApiError && error.errKey === 'live.screen.err.full'
    return isFull ? 'full' : 'error'
  }
}

export function endScreenWatch(): void {
  clearInterval(again)
  clearTimeout(firstSnapshot)
  if (watch) tellGone(watch)
  watch = null
}

function tellGone({ code, shareId }: ScreenWatchRegistration) {
  Live.screenWatch(code, { on: false, shareId }).catch(() => {}) // It runs out by itself.
}

async function registerAgain(mine: ScreenWatchRegistration) {
  try {
    const { active, snapper } = await Live.screenWatch(mine.code, {
      on: true,
      shareId: mine.shareId,
    })
    if (active && snapper && watch === mine) void uploadSnapshot(mine)
  } catch {
    // The next turn registers again.
  }
}

/** The service asks a few viewers for a picture of what is shown, for moderation. */
async function uploadSnapshot({ code, uid }: ScreenWatchRegistration) {
  if (isUploading) return
  isUploading = true
  const files: string[] = []
  try {
    const picture = await getLiveVoice().snapshotScreen(uid)
    if (!picture) return
    files.push(picture)
    const smaller = await reduced(picture)
    files.push(smaller)
    const token = await getToken()
    await uploadFile(
      `${LIVE_BASE}/v1/live/rooms/${encodeURIComponent(code)}/screen/snap`,
      smaller,
      { 'content-type': 'image/jpeg', ...(token ? { Authorization: `Bearer ${token}` } : {}) },
    )
  } catch {
    // The service asks for the next one soon.
  } finally {
    for (const file of files) discardFile(file)
    isUploading = false
  }
}

async function reduced(uri: string): Promise<string> {
  const { changePicture } = await import('../../chat/compose/pictures')
  return (await changePicture(uri, (picture) => picture.resize({ height: 720 }), 0.6)).uri
}
