import type {
  MicFailure,
  MicrophoneState,
  Rtc,
  RtcConnectionState,
  RtcEvents,
  RtcPlayerEvents,
  RtcPlayerState,
  ScreenLocalEvent,
  ScreenPublishArgs,
} from '../../platform/rtc.types'

/** Shared screens have uids from here on. People publish under their user id. */
export const SCREEN_UID_MIN = 2_000_000_000

export const isScreenUid = (uid: unknown) => Number(uid) >= SCREEN_UID_MIN

/** The minimum volume of speech. Anything quieter is noise. */
const SPEECH_VOLUME = 5
const SNAPSHOT_MS = 8000

/** The reasons to mute the microphone. It is open while there are none. */
type MuteReason =
  /** The user has no seat; the microphone is closed. */
  | 'listener'
  /** The user or a manager switched it off. */
  | 'off'
  /** The user records a voice message for a chat. */
  | 'recording'
  /** The user is joining another room. */
  | 'elsewhere'

type VoiceAccess = {
  appId: string
  channel: string
  token: string
  uid: number
}

/** Wraps the voice SDK for the live rooms. Errors of the SDK are logged and not thrown. */
export function createVoiceEngine() {
  let rtc: Rtc | null = null
  let channel: string | null = null
  let myUid = 0
  let myScreenUid: number | null = null
  let connectionState: RtcConnectionState | null = null
  let token = ''
  // Applied as soon as the SDK is loaded. The microphone starts muted.
  const muteReasons = new Set<MuteReason>(['listener', 'off'])
  let microphone: MicrophoneState = 'closed'
  /** False while the device is still opening the microphone. */
  let isMicrophoneReady = false
  let waitingToBeHeard: (() => void)[] = []
  let isOnSpeaker = true

  const mutedUids = new Set<number>()
  const watchers = new Map<number, number>()
  const volume = singleListener<number[]>()
  const connection = singleListener<RtcConnectionState>()
  const micFailure = singleListener<MicFailure>()
  const screenLocal = singleListener<ScreenLocalEvent>()

  const events: RtcEvents = {
    onVolume(speakers) {
      const speaking = speakers.filter((speaker) => speaker.volume > SPEECH_VOLUME)
      volume.tell([...new Set(speaking.map(({ uid }) => uid || myUid))])
    },
    onConnection(state) {
      connectionState = state
      connection.tell(state)
      resolveWhenHeard()
    },
    onJoined(uid) {
      if (mutedUids.has(uid)) attempt(() => rtc?.muteRemoteAudio(uid, true))
      if (!isScreenUid(uid)) return
      if (uid === myScreenUid) return muteScreen(uid, true)
      muteScreen(uid, !watchers.has(uid))
    },
    onScreen: screenLocal.tell,
    onMicFailure: failMicrophone,
  }

  function failMicrophone(failure: MicFailure) {
    microphone = 'closed'
    micFailure.tell(failure)
  }

  function switchMicrophone(state: MicrophoneState) {
    if (state === microphone) return
    microphone = state
    isMicrophoneReady = false
    void Promise.resolve(attempt(() => rtc?.setMicrophone(state))).then(() => {
      isMicrophoneReady = microphone === state
      resolveWhenHeard()
    })
  }

  function resolveWhenHeard() {
    const isHeard = microphone === 'open' && isMicrophoneReady && connectionState === 'connected'
    if (!isHeard && !muteReasons.has('off')) return
    for (const resolve of waitingToBeHeard) resolve()
    waitingToBeHeard = []
  }

  /** Opens the microphone only after the user has switched it on, because devices show that it is in use. */
  async function updateMicrophone() {
    if (muteReasons.has('listener')) return switchMicrophone('closed')
    if (microphone !== 'closed') return switchMicrophone(muteReasons.size ? 'silent' : 'open')
    const canOpen = () => rtc !== null && muteReasons.size === 0 && microphone === 'closed'
    if (!canOpen()) return
    const { askMicrophone } = await import('../../platform/rtc')
    const isAllowed = await askMicrophone().catch(() => false)
    // The state may have changed during the permission request.
    if (!canOpen()) return
    if (isAllowed) switchMicrophone('open')
    else failMicrophone('denied')
  }

  function muteScreen(uid: number, muted: boolean) {
    attempt(() => rtc?.muteRemoteVideo(uid, muted))
    attempt(() => rtc?.muteRemoteAudio(uid, muted))
  }

  function stopScreen() {
    myScreenUid = null
    attempt(() => rtc?.stopScreen())
  }

  return {
    /** Joins a channel, unless the engine is already in it. */
    async join({ appId, channel: newChannel, token: first, uid }: VoiceAccess) {
      if (newChannel === channel) return
      channel = newChannel
      myUid = uid
      token = first
      microphone = 'closed'
      try {
        const { createRtc } = await import('../../platform/rtc')
        // The user may have left while the SDK was loading.
        if (channel !== newChannel) return
        rtc ??= createRtc(appId, events)
        rtc.join({ channel, uid, token })
        rtc.setSpeakerphone(isOnSpeaker)
        void updateMicrophone()
      } catch {
        if (channel === newChannel) channel = null
      }
    },

    leave() {
      channel = null
      microphone = 'closed'
      attempt(() => rtc?.leave())
    },

    /** Call this after a change of role, with a token for the new permissions. */
    renewToken(newer: string) {
      token = newer
      attempt(() => rtc?.renewToken(newer))
    },

    /** Adds or removes a reason to mute the microphone. */
    setSilent(reason: MuteReason, isSilent: boolean) {
      if (isSilent) muteReasons.add(reason)
      else muteReasons.delete(reason)
      void updateMicrophone()
      resolveWhenHeard()
    },
    /** Resolves when others can hear the user, or the microphone is switched off before. */
    whenHeard: () =>
      new Promise<void>((resolve) => {
        waitingToBeHeard.push(resolve)
        resolveWhenHeard()
      }),
    /** The listener is called if the microphone does not open. */
    onMicFailure: micFailure.listen,

    /** Also applies to later rooms. */
    muteRemote(uid: number, muted: boolean) {
      if (muted) mutedUids.add(uid)
      else mutedUids.delete(uid)
      attempt(() => rtc?.muteRemoteAudio(uid, muted))
    },

    setSpeakerphone(on: boolean) {
      isOnSpeaker = on
      attempt(() => rtc?.setSpeakerphone(on))
    },
    isOnSpeakerphone: () => isOnSpeaker,

    /** The listener gets the uids of all current speakers. A new listener replaces the old one. */
    onVolume: volume.listen,
    /** The listener is also called at once with the current state. */
    onConnection(listener: (state: RtcConnectionState) => void) {
      const unsubscribe = connection.listen(listener)
      if (connectionState) listener(connectionState)
      return unsubscribe
    },
    onScreenLocal: screenLocal.listen,
    /** Returns null until the engine has joined a channel. */
    createPlayer: (video: boolean) => (rtc ? createPlayer(rtc, video) : null),
    currentChannel: () => (rtc ? channel : null),
    /** True if the connection does not recover without leaving and joining again. */
    hasEnded: () => connectionState === 'failed' || connectionState === 'replaced',

    async startScreen(share: ScreenPublishArgs) {
      const sdk = rtc
      if (!sdk) return false
      // This device must not receive its own screen.
      myScreenUid = share.uid
      const started = await sdk.startScreen(share).catch(() => false)
      const isCurrent = myScreenUid === share.uid
      if (started && isCurrent) return true
      // The capture was refused, or the user has left the room meanwhile.
      if (isCurrent) myScreenUid = null
      attempt(() => sdk.stopScreen())
      return false
    },

    stopScreen,
    renewScreenToken: (token: string) => attempt(() => rtc?.renewScreenToken(token)),

    /** Counts the views that show the screen: every `true` needs a `false`. */
    watchScreen(uid: number, on: boolean) {
      const before = watchers.get(uid) ?? 0
      const now = Math.max(0, before + (on ? 1 : -1))
      if (now > 0) watchers.set(uid, now)
      else watchers.delete(uid)
      if (now > 0 !== before > 0) muteScreen(uid, now === 0)
    },

    /** Returns the URI of a picture file, or null. */
    async snapshotScreen(uid: number) {
      if (!rtc || !watchers.has(uid)) return null
      const timeout = new Promise<null>((resolve) => setTimeout(resolve, SNAPSHOT_MS, null))
      return Promise.race([rtc.snapshot(uid).catch(() => null), timeout])
    },

    destroy() {
      if (myScreenUid !== null) stopScreen()
      attempt(() => rtc?.destroy())
      rtc = null
      channel = null
      connectionState = null
      microphone = 'closed'
      muteReasons.add('listener').add('off')
      resolveWhenHeard()
      isOnSpeaker = true
      watchers.clear()
    },
  }
}

/** Wraps a player of the SDK. Errors are logged and not thrown. `id` is for `RtcVideo`. */
function createPlayer(rtc: Rtc, video: boolean) {
  const state = singleListener<RtcPlayerState>()
  const buffering = singleListener<boolean>()
  const events: RtcPlayerEvents = { onState: state.tell, onBuffering: buffering.tell }
  const player = attempt(() => rtc.createPlayer(video, events))
  if (!player) return null
  return {
    id: player.id,
    open: (url: string, startMs = 0) => attempt(() => player.open(url, startMs)),
    play: () => attempt(() => player.play()),
    pause: () => attempt(() => player.pause()),
    stop: () => attempt(() => player.stop()),
    seek: (ms: number) => attempt(() => player.seek(Math.max(0, Math.floor(ms)))),
    setSpeed: (percent: number) => attempt(() => player.setSpeed(clamp(30, percent, 400))),
    setLoop: (on: boolean) => attempt(() => player.setLoop(on)),
    setVolume: (percent: number) => attempt(() => player.setVolume(clamp(0, percent, 100))),
    position: () => Number(attempt(() => player.position())) || 0,
    duration: () => Number(attempt(() => player.duration())) || 0,
    onState: state.listen,
    onBuffering: buffering.listen,
    destroy() {
      state.clear()
      buffering.clear()
      attempt(() => player.destroy())
    },
  }
}

const clamp = (min: number, value: number, max: number) =>
  Math.min(max, Math.max(min, Math.round(value)))

/** Logs errors of the SDK, because no caller could handle them. */
function attempt<T>(call: () => T): T | undefined {
  try {
    return call()
  } catch (error) {
    console.warn('[live] voice', error)
    return undefined
  }
}

/** An event with a single listener. */
function singleListener<T>() {
  let current: ((value: T) => void) | null = null
  return {
    tell: (value: T) => current?.(value),
    clear: () => {
      current = null
    },
    listen(listener: (value: T) => void) {
      current = listener
      return () => {
        if (current === listener) current = null
      }
    },
  }
}

export type MediaPlayerHandle = NonNullable<ReturnType<typeof createPlayer>>

const engine = createVoiceEngine()

/** Returns the engine of this device. */
export const getLiveVoice = () => engine

/** Leaves the channel and releases the SDK, until the next `join`. */
export const destroyLiveVoice = () => engine.destroy()
