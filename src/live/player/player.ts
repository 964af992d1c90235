import { Live, type PlayerSlot, type PlayerSnapshot } from '../../api/live'
import { clockNow } from '../store/clock'
import { getLiveVoice, type MediaPlayerHandle } from '../voice/voiceEngine'
import { expectedPos } from './expectedPos'
import { idleSlot, usePlayerUi } from './usePlayerUi'

/**
 * Plays a room's two media slots in sync with all other devices. The service says what plays since
 * when, by its own clock. Each device corrects small differences by playing a little faster or
 * slower, and large ones by seeking.
 */
export type PlayerContext = {
  code: string
  myId: number | null
  /** Media are quieter for speakers. */
  onMic: boolean
}

const SLOTS: PlayerSlot[] = ['main', 'bgm']
const TICK_MS = 1000
const RETRIES = 3
const SYNC_TOLERANCE_MS = 200
const SEEK_FROM_MS = 2000
const CATCH_UP_PERCENT = 5
/** How long a paused video plays to show its first frame. */
const FIRST_PICTURE_MS = 120

const newRuntime = () => ({
  snap: null as PlayerSnapshot | null,
  h: null as MediaPlayerHandle | null,
  /** The item that the handle has opened. */
  mediaId: null as number | null,
  opened: false,
  buffering: false,
  /** Failed openings since the last success. */
  retry: 0,
  /** Not opened again before this time. */
  retryAt: 0,
  /** Percentage points added to the speed to correct the drift. */
  adj: 0,
  /** Consecutive seeks that did not help. */
  seekFails: 0,
  lastSeekAt: 0,
  slow: false,
  /** The last value set on the handle, or -1. */
  volume: -1,
  reportedDur: false,
})
type SlotRuntime = ReturnType<typeof newRuntime>

const slots: Record<PlayerSlot, SlotRuntime> = { main: newRuntime(), bgm: newRuntime() }
const muted: Record<PlayerSlot, boolean> = { main: false, bgm: false }
let context: PlayerContext | null = null
let ticking: ReturnType<typeof setInterval> | undefined

const show = usePlayerUi.getState().setSlot

export function playerStart(next: PlayerContext): void {
  context = next
  ticking ??= setInterval(tick, TICK_MS)
}

export function playerUpdateCtx(change: Partial<PlayerContext>): void {
  if (!context) return
  context = { ...context, ...change }
  for (const slot of SLOTS) applyVolume(slot)
}

export function playerStop(): void {
  clearInterval(ticking)
  ticking = undefined
  for (const slot of SLOTS) {
    slots[slot].h?.destroy()
    slots[slot] = newRuntime()
    muted[slot] = false
  }
  context = null
  usePlayerUi.getState().reset()
}

export const getSnapshot = (slot: PlayerSlot) => slots[slot].snap

/** Mutes a slot on this device only. */
export function setLocalMute(slot: PlayerSlot, on: boolean): void {
  muted[slot] = on
  applyVolume(slot)
}

export const isLocalMuted = (slot: PlayerSlot) => muted[slot]

export function applySnapshot(snapshot: PlayerSnapshot | null | undefined): void {
  if (!snapshot || !SLOTS.includes(snapshot.slot)) return
  const runtime = slots[snapshot.slot]
  if (runtime.snap && snapshot.version < runtime.snap.version) return
  if (snapshot.media?.id !== runtime.snap?.media?.id) {
    runtime.retry = 0
    runtime.retryAt = 0
  }
  runtime.snap = snapshot
  sync(snapshot.slot)
}

/** Returns the snapshot of a slot if it needs a media player. Documents don't. */
function playable(slot: PlayerSlot) {
  const { snap } = slots[slot]
  const media = snap?.media
  return snap && media?.url && media.kind !== 'pdf' ? { snap, media, url: media.url } : null
}

/** Opens or closes the media player of a slot, depending on its snapshot. */
function sync(slot: PlayerSlot): void {
  const current = playable(slot)
  const isNeeded = current && current.snap.state !== 'stopped'
  if (!isNeeded || (slots[slot].h && slots[slot].mediaId !== current.media.id)) close(slot)
  if (!isNeeded) return
  if (!slots[slot].h) open(slot, current)
  else if (slots[slot].opened) synchronize(slot, false)
}

function open(slot: PlayerSlot, { media, url }: NonNullable<ReturnType<typeof playable>>): void {
  const { snap, retry, retryAt } = slots[slot]
  if (Date.now() < retryAt || retry > RETRIES) return
  const h = getLiveVoice().createPlayer(media.kind === 'video')
  if (!h) return // the voice engine is not ready; the next tick tries again
  slots[slot] = { ...newRuntime(), snap, retry, retryAt, h, mediaId: media.id }
  const isCurrent = () => slots[slot].h === h

  h.onState((state) => {
    if (!isCurrent()) return
    if (state === 'ready') opened(slot)
    if (state === 'playing') show(slot, { status: 'ready' })
    if (state === 'failed') failed(slot)
  })
  h.onBuffering((buffering) => {
    if (!isCurrent()) return
    slots[slot].buffering = buffering
    show(slot, { status: buffering ? 'buffering' : 'ready' })
  })
  show(slot, { ...idleSlot, status: 'loading', playerId: h.id, durMs: media.durationMs ?? 0 })
  h.open(url)
}

function close(slot: PlayerSlot): void {
  const { h, snap, retry, retryAt } = slots[slot]
  h?.destroy()
  slots[slot] = { ...newRuntime(), snap, retry, retryAt }
  show(slot, idleSlot)
}

function opened(slot: PlayerSlot): void {
  const runtime = slots[slot]
  runtime.opened = true
  runtime.retry = 0
  show(slot, { status: 'ready', playerId: runtime.h?.id ?? null, durMs: duration(slot) })
  reportDuration(slot)
  synchronize(slot, true)
}

function failed(slot: PlayerSlot): void {
  const { h, snap, retry } = slots[slot]
  const retryAt = Date.now() + 10_000 * (retry + 1)
  slots[slot] = { ...newRuntime(), snap, retry: retry + 1, retryAt }
  show(slot, { status: 'error', playerId: null })
  h?.destroy()
}

/** Returns the length according to the player, or else to the service. */
const duration = (slot: PlayerSlot) =>
  slots[slot].h?.duration() || slots[slot].snap?.media?.durationMs || 0

/** The member who started an item reports its length to the service. */
function reportDuration(slot: PlayerSlot): void {
  const runtime = slots[slot]
  const media = runtime.snap?.media
  const durationMs = runtime.h?.duration() ?? 0
  const isMine = context?.myId != null && context.myId === runtime.snap?.controllerId
  if (!media || media.durationMs || media.isLive || !isMine) return
  if (runtime.reportedDur || durationMs <= 0) return
  runtime.reportedDur = true
  Live.mediaPatch(media.id, { durationMs }).catch(() => {}) // the next player reports it
}

/** Synchronises an open player with the room. */
function synchronize(slot: PlayerSlot, isFirst: boolean): void {
  const { h } = slots[slot]
  const current = playable(slot)
  if (!h || !current) return
  const { snap, media } = current
  h.setLoop(snap.loop === true)
  applyVolume(slot)
  if (media.isLive) {
    if (snap.state === 'playing') h.play()
    else h.pause()
  } else if (snap.state === 'playing') {
    play(slot, h, snap, isFirst)
  } else {
    if (Math.abs(snap.anchorPos - h.position()) > 150) h.seek(snap.anchorPos)
    if (isFirst && media.kind === 'video') showFirstPicture(slot, h)
    else h.pause()
  }
}

function play(slot: PlayerSlot, h: MediaPlayerHandle, snap: PlayerSnapshot, isFirst: boolean) {
  const target = targetOf(slot, snap)
  if (isFirst || Math.abs(target - h.position()) > 300) h.seek(target)
  if (hasEnded(slot, snap, target)) {
    h.pause()
    return
  }
  slots[slot].adj = 0
  h.setSpeed(speedOf(snap))
  h.play()
}

function showFirstPicture(slot: PlayerSlot, h: MediaPlayerHandle): void {
  h.play()
  setTimeout(() => {
    if (slots[slot].h === h && slots[slot].snap?.state !== 'playing') h.pause()
  }, FIRST_PICTURE_MS)
}

const speedOf = (snap: PlayerSnapshot) => (snap.rate ?? 1) * 100

/** Uses the player's own state until the service knows the length of the item. */
function targetOf(slot: PlayerSlot, snap: PlayerSnapshot): number {
  const { media } = snap
  const item = media && { ...media, durationMs: media.durationMs || duration(slot) }
  return expectedPos({ ...snap, media: item }, clockNow())
}

/** True at the end of an item, where playing on would restart it on this device alone. */
const hasEnded = (slot: PlayerSlot, snap: PlayerSnapshot, target: number) =>
  !snap.loop && duration(slot) > 0 && target >= duration(slot)

function applyVolume(slot: PlayerSlot): void {
  const runtime = slots[slot]
  const volume = muted[slot] ? 0 : context?.onMic ? 50 : 100
  if (!runtime.h || runtime.volume === volume) return
  runtime.volume = volume
  runtime.h.setVolume(volume)
}

function tick(): void {
  for (const slot of SLOTS) {
    const current = playable(slot)
    if (!current) continue
    const { h } = slots[slot]
    if (!h) {
      if (current.snap.state !== 'stopped') sync(slot)
      continue
    }
    const isPlaying = current.snap.state === 'playing'
    const posMs = isPlaying ? h.position() : current.snap.anchorPos
    show(slot, { posMs, durMs: duration(slot) })
    const { opened, buffering } = slots[slot]
    if (opened && isPlaying && !buffering && !current.media.isLive) {
      correctDrift(slot, h, current.snap, posMs)
    }
  }
}

/** Keeps audio and video in sync with the other devices. */
function correctDrift(
  slot: PlayerSlot,
  h: MediaPlayerHandle,
  snap: PlayerSnapshot,
  posMs: number,
): void {
  const runtime = slots[slot]
  const target = targetOf(slot, snap)
  if (hasEnded(slot, snap, target)) return
  const behind = target - posMs

  if (Math.abs(behind) < SYNC_TOLERANCE_MS) {
    adjustSpeed(runtime, h, snap, 0)
    runtime.seekFails = 0
    runtime.slow = false
    show(slot, { slow: false })
  } else if (Math.abs(behind) < SEEK_FROM_MS) {
    adjustSpeed(runtime, h, snap, behind > 0 ? CATCH_UP_PERCENT : -CATCH_UP_PERCENT)
  } else {
    const intervalMs = runtime.seekFails >= 3 ? 5000 : 1000
    if (Date.now() - runtime.lastSeekAt < intervalMs) return
    runtime.lastSeekAt = Date.now()
    runtime.seekFails++
    runtime.slow ||= runtime.seekFails >= 3
    show(slot, { slow: runtime.slow })
    h.seek(target)
  }
}

function adjustSpeed(
  runtime: SlotRuntime,
  h: MediaPlayerHandle,
  snap: PlayerSnapshot,
  adj: number,
): void {
  if (runtime.adj === adj) return
  runtime.adj = adj
  h.setSpeed(speedOf(snap) + adj)
}
