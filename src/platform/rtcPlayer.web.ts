/*
 * Plays media through one element per player. Events of the element become states and buffering
 * flags for the caller's callbacks, while the returned methods turn milliseconds and percentages
 * into the seconds and fractions that the element takes. The number from the shared counter names
 * the element, and destroy needs the same name to remove it.
 */
import type { RtcPlayer, RtcPlayerEvents, RtcPlayerState } from './rtc.types'
import { addElement, pauseElement, playElement, removeElement } from './rtcElements.web'

let players = 0

const states: Record<string, RtcPlayerState> = {
  loadstart: 'opening',
  loadedmetadata: 'ready',
  playing: 'playing',
  pause: 'paused',
  ended: 'completed',
  error: 'failed',
}

export function createElementPlayer({ onState, onBuffering }: RtcPlayerEvents): RtcPlayer {
  const id = ++players
  const element = addElement(`player-${id}`)
  const events = new AbortController()
  const on = (type: string, listener: () => void) =>
    element.addEventListener(type, listener, { signal: events.signal })
  for (const [type, state] of Object.entries(states)) on(type, () => onState(state))
  on('waiting', () => onBuffering(true))
  on('playing', () => onBuffering(false))
  on('canplay', () => onBuffering(false)) // Fires even while paused.

  return {
    id,
    open(url, startMs) {
      element.src = url
      // Before the metadata has loaded, the element keeps this as its starting position: 1500 ms
      // becomes 1.5 s.
      element.currentTime = startMs / 1000
    },
    play: () => void playElement(element),
    pause: () => pauseElement(element),
    stop: () => pauseElement(element),
    seek(ms) {
      element.currentTime = ms / 1000
    },
    setSpeed(percent) {
      element.playbackRate = percent / 100
    },
    setLoop(on) {
      element.loop = on
    },
    setVolume(volume) {
      // The element throws outside 0 to 1, so the volume must lie between 0 and 100.
      element.volume = volume / 100
    },
    position: () => Math.round(element.currentTime * 1000),
    // A live stream has no end.
    duration: () => (Number.isFinite(element.duration) ? Math.round(element.duration * 1000) : 0),
    destroy() {
      // Comes first, so that events fired during the removal no longer reach the callbacks.
      events.abort()
      removeElement(`player-${id}`)
    },
  }
}
