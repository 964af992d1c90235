/*
 * Runs the sharing of this device's own screen, from the request to the service through the
 * capture to the end of the share. A start registers with the service first, then captures, and
 * only then sets `myScreen`, which marks the share as running. From there a heartbeat and a token
 * renewal keep it alive, and a capture event, a heartbeat reply or the user can end it. The timers
 * and the capture listener live outside the store, so leaving a room has to clear them with
 * stopScreenTimers.
 */
import { ApiError } from '../../api/ApiError'
import { Live, type LiveRole, type ScreenConfig } from '../../api/live'
import type { ScreenLocalEvent } from '../../platform/rtc.types'
import { getLiveVoice } from '../voice/voiceEngine'
import { clockNow } from './clock'
import { inRoom } from './inRoom'
import { isManagerRole } from './records'
import type { GetLive, SetLive } from './state'

const DEFAULT_VIDEO = { width: 720, height: 1280, fps: 15, kbps: 1200 }

/**
 * Without `enabled` not even a host may share; `guest` extends the right to speakers, but not to
 * listeners.
 */
export function canShareScreen(
  role: LiveRole | null | undefined,
  config: ScreenConfig | null | undefined,
): boolean {
  if (!config?.enabled) return false
  return isManagerRole(role) || (role === 'speaker' && config.guest === true)
}

/** Returns why a share has ended, as a source text, or null if the user ended it. */
export function screenEndText(reason: string | null | undefined): string | null {
  switch (reason) {
    case 'admin_kill':
      return '屏幕分享已被管理员停止'
    case 'timeout':
      return '屏幕分享已达最长时长,已自动结束'
    case 'disconnect':
      return '网络断开太久,屏幕分享已结束'
    case 'role_lost':
    case 'left':
      return '你已不在麦上,屏幕分享已结束'
    case 'disabled':
      return '屏幕分享已暂停开放'
    case 'denied':
      return '没有获得录屏授权,已取消分享'
    case 'capture_failed':
      return '屏幕采集失败,分享已结束'
    default:
      return null
  }
}

/** The interval of the heartbeats of a share. */
export const heartbeatMs = (config: ScreenConfig | null | undefined) =>
  Math.max(10, config?.beatSec || 20) * 1000

/** Renews a token five minutes before it expires, but at most once a minute. */
export const renewalMs = (expireAt: number | undefined, nowMs = Date.now()) =>
  Math.max(60_000, (expireAt ?? 0) * 1000 - nowMs - 300_000)

let heartbeatTimer: ReturnType<typeof setInterval> | undefined
let renewal: ReturnType<typeof setTimeout> | undefined
let unsubscribe: (() => void) | undefined

/**
 * Can be called at any time, even when nothing is running.
 */
export function stopScreenTimers(): void {
  clearInterval(heartbeatTimer)
  clearTimeout(renewal)
  unsubscribe?.()
  unsubscribe = undefined
}

export const screenActions = (set: SetLive, get: GetLive) => {
  const isSharing = () => get().room !== null && get().myScreen !== null

  // While a share is still starting, `myScreen` is null and stopScreenShare returns at once, so
  // startScreenShare reports that failure itself. "host_stop" has no text in screenEndText and
  // therefore ends the share without a notice.
  function captureChanged(event: ScreenLocalEvent) {
    if (event.state === 'started') return
    const isDenied = event.reason === 'denied'
    const failure = event.state === 'failed' ? 'capture_failed' : 'host_stop'
    void get().stopScreenShare(isDenied ? 'denied' : failure)
  }

  async function sendHeartbeat() {
    if (!isSharing()) return
    await inRoom(get, Live.screenBeat, ({ active }) => {
      // Only an explicit false ends the share; a reply without the field does not.
      if (active === false) void get().stopScreenShare('disconnect')
    })
  }

  // Each renewal schedules the next from the new expiry, so there is one pending timer at most.
  // After a failure the unknown expiry gives the minimum wait of one minute.
  function scheduleRenewal(expireAt: number | undefined) {
    clearTimeout(renewal)
    renewal = setTimeout(async () => {
      if (!isSharing()) return
      const renewed = await inRoom(get, Live.screenToken, ({ rtc }) => {
        if (!rtc || !isSharing()) return
        getLiveVoice().renewScreenToken(rtc.token)
        scheduleRenewal(rtc.expireAt)
      })
      // The old token may still be valid for some minutes.
      if (!renewed && isSharing()) scheduleRenewal(undefined)
    }, renewalMs(expireAt))
  }

  return {
    /** Returns whether the share has started; if not, `screenNotice` has the reason. */
    async startScreenShare(withAudio: boolean): Promise<boolean> {
      const code = get().room?.code
      if (!code || get().myScreen) return false
      const tellServiceToStop = () => void Live.screenStop(code).catch(() => {})
      // Has to be asked again after each wait, because the user may have left or changed rooms
      // meanwhile.
      const hasLeft = () => get().room?.code !== code

      let started: Awaited<ReturnType<typeof Live.screenStart>>
      try {
        started = await Live.screenStart(code, { withAudio, platform: 'android' })
      } catch (error) {
        const errKey = error instanceof ApiError && error.errKey
        if (!hasLeft()) set({ screenNotice: errKey || 'live.screen.err.generic' })
        return false
      }
      // Leaving the room could not stop this share, since `myScreen` was not set yet, so the
      // service is told here.
      if (hasLeft()) {
        tellServiceToStop()
        return false
      }
      const { rtc, screen } = started
      const config = started.config ?? get().screenCfg
      if (config) set({ screenCfg: config })

      // Drops the previous listener before its unsubscribe function is overwritten below.
      stopScreenTimers()
      // Keeps the last event that was not a start, so that a failed capture can be explained
      // afterwards.
      let captureEnd: ScreenLocalEvent | null = null
      unsubscribe = getLiveVoice().onScreenLocal((event) => {
        if (event.state !== 'started') captureEnd = event
        captureChanged(event)
      })
      set({ isScreenOpen: true })
      const isCaptured = await getLiveVoice().startScreen({
        channel: rtc.channel,
        uid: rtc.uid,
        token: rtc.token,
        withAudio,
        ...(config?.video ?? DEFAULT_VIDEO),
        low: config?.low,
      })
      if (!isCaptured || hasLeft()) {
        stopScreenTimers()
        tellServiceToStop()
        // After leaving, these fields belong to no room or to another one and must stay untouched.
        if (!hasLeft()) set({ isScreenOpen: false, screenNotice: captureError(captureEnd) })
        return false
      }

      // The clock counts milliseconds and the share seconds: 12,900 becomes 12.
      const startedAt = screen.startedAt ?? Math.floor(clockNow() / 1000)
      set({ myScreen: { shareId: Number(screen.shareId), startedAt }, screen })
      heartbeatTimer = setInterval(() => void sendHeartbeat(), heartbeatMs(config))
      scheduleRenewal(rtc.expireAt)
      return true
    },

    // Clearing `myScreen` makes a repeated call do nothing. The listener goes before the capture
    // stops, so that events from this stop are not handled as a new end.
    async stopScreenShare(reason?: string | null): Promise<void> {
      if (!get().myScreen) return
      stopScreenTimers()
      getLiveVoice().stopScreen()
      set({ myScreen: null, isScreenOpen: false })
      void inRoom(get, Live.screenStop)
      const notice = screenEndText(reason)
      if (notice) set({ screenNotice: notice })
    },

    setScreenNotice: (screenNotice: string | null): void => set({ screenNotice }),
  }
}

const captureError = (end: ScreenLocalEvent | null) =>
  (end?.state === 'failed' && end.reason === 'denied' && screenEndText('denied')) ||
  'live.screen.err.capture'
