import type { ComponentType, ReactNode } from 'react'
import type { StyleProp, ViewStyle } from 'react-native'

/**
 * Real-time audio and video between the members of a channel. Phones use the voice SDK. Browsers
 * connect to each other through WebRTC, with the live service for signalling: they open a web
 * socket at /api/live/rtc (a second one while sharing the screen) and send {type: 'join', token}.
 * The token contains the channel, the uid and the right to publish. Sending a newer token changes
 * that right. After each change, the service sends all members {type: 'members', members: [{uid,
 * publish}]}. It forwards {type: 'to', uid, data} to that member as {type: 'from', uid, data}. It
 * closes the socket with code 4401 for an invalid token, and with code 4409 if the same uid
 * connects again.
 */
export type Rtc = {
  /** Everybody joins as a listener. */
  join(channel: RtcChannel): void
  leave(): void
  /** Replaces the token after a change of role. */
  renewToken(token: string): void
  /** Opens or closes the microphone. It is closed after each `join`. */
  setMicrophone(state: MicrophoneState): void | Promise<void>
  muteRemoteAudio(uid: number, muted: boolean): void
  muteRemoteVideo(uid: number, muted: boolean): void
  setSpeakerphone(on: boolean): void
  createPlayer(video: boolean, events: RtcPlayerEvents): RtcPlayer | null
  /** Publishes the screen on a separate connection. Returns false if it did not start. */
  startScreen(share: ScreenPublishArgs): Promise<boolean>
  stopScreen(): void
  renewScreenToken(token: string): void
  /** Captures a frame of a member's video. Returns the URI of a temporary file. */
  snapshot(uid: number): Promise<string | null>
  destroy(): void
}

/** "silent" keeps the microphone open, so that it can be unmuted without a delay. */
export type MicrophoneState = 'closed' | 'silent' | 'open'

type RtcChannel = { channel: string; token: string; uid: number }

/** Final states: `failed`, or `replaced` by another device of the same user. */
export type RtcConnectionState = 'connecting' | 'connected' | 'reconnecting' | 'failed' | 'replaced'

export type ScreenLocalEvent =
  | { state: 'started' }
  | { state: 'stopped'; reason: 'system' }
  | { state: 'failed'; reason: 'denied' | 'error' }

/** Reasons why the microphone can't be opened: no permission, or no microphone. */
export type MicFailure = 'denied' | 'missing'

export type RtcEvents = {
  onMicFailure(failure: MicFailure): void
  /** Volume of each speaker from 0 to 255. This device has the uid 0. */
  onVolume(speakers: { uid: number; volume: number }[]): void
  onConnection(state: RtcConnectionState): void
  onJoined(uid: number): void
  onScreen(event: ScreenLocalEvent): void
}

export type ScreenPublishArgs = {
  channel: string
  uid: number
  token: string
  withAudio: boolean
  width: number
  height: number
  fps: number
  kbps: number
  /** A smaller second stream for slow viewers. */
  low?: { width: number; height: number; fps: number; kbps: number }
}

export type RtcPlayerState =
  'idle' | 'opening' | 'ready' | 'playing' | 'paused' | 'completed' | 'failed'

export type RtcPlayerEvents = {
  onState(state: RtcPlayerState): void
  onBuffering(buffering: boolean): void
}

/** Positions and durations are in milliseconds, speeds in percent, volumes from 0 to 100. */
export type RtcPlayer = {
  id: number
  open(url: string, startMs: number): void
  play(): void
  pause(): void
  stop(): void
  seek(ms: number): void
  setSpeed(percent: number): void
  setLoop(on: boolean): void
  setVolume(volume: number): void
  position(): number
  duration(): number
  destroy(): void
}

/** Displays the video of a media player, or a shared screen by its uid. */
export type RtcVideo = ComponentType<{
  source: { playerId: number } | { uid: number }
  /** "contain" shows the whole picture, "cover" fills the view. */
  fit?: 'contain' | 'cover'
  /** Displayed while no video arrives, on devices that report it. */
  placeholder?: ReactNode
  style?: StyleProp<ViewStyle>
}>

export type CreateRtc = (appId: string, events: RtcEvents) => Rtc
