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

/** Shared screens publish under uids from here on; people use their user id. */
export const SCREEN_UID_MIN = 2_000_000_000

export const isScreenUid = (uid: unknown) => Number(uid) >= SCREEN_UID_MIN

/** Quieter than this is noise, not speech. */
const SPEECH_VOLUME = 5
const SNAPSHOT_MS = 8000

/** Why the microphone is not heard. This list alone decides whether it is open. */
type Silence =
  /** Without a seat it is not even held. */
  | 'listener'
  /** I switched it off, or a manager did. */
  | 'off'
  /** A voice message for somebody else is being recorded. */
  | 'recording'
  /** I knock at another room, and speak to those beside me or to that one. */
  | 'elsewhere'

type VoiceAccess = {
  appId: string
  channel: string
  token: string
  uid: number
}

/** The live area's only way to sound and pictures. A fault of the voice SDK never reaches a caller. */
export function createVoiceEngine() {
  let rtc: Rtc | null = null
  let channel: string | null = null
  let myUid = 0
  let myScreenUid: number | null = null
  let connectionState: RtcConnectionState | null = null
  let token = ''
  // What was asked for before the SDK was there holds as soon as it is. Nobody is heard unasked.
  const silences = new Set<Silence>(['listener', 'off'])
  let microphone: MicrophoneState = 'closed'
  /** False while the device is still opening the microphone. */
  let isMicrophoneReady = false
  let waitingToBeHeard: (() => void)[] = []
  let isOnSpeaker = true

  const silenced = new Set<number>()
  const watchers = new Map<number, number>()
  const volume = place<number[]>()
  const connection = place<RtcConnectionState>()
  const micFailure = place<MicFailure>()
  const screenLocal = place<ScreenLocalEvent>()

  const events: RtcEvents = {
    onVolume(speakers) {
      const speaking = speakers.filter((speaker) => speaker.volume > SPEECH_VOLUME)
      volume.tell([...new Set(speaking.map(({ uid }) => uid || myUid))])
    },
    onConnection(state) {
      connectionState = state
      connection.tell(state)
      checkHeard()
    },
    onJoined(uid) {
      if (silenced.has(uid)) attempt(() => rtc?.muteRemoteAudio(uid, true))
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

  function turnMicrophone(state: MicrophoneState) {
    if (state === microphone) return
    microphone = state
    isMicrophoneReady = false
    void Promise.resolve(attempt(() => rtc?.setMicrophone(state))).then(() => {
      isMicrophoneReady = microphone === state
      checkHeard()
    })
  }

  function checkHeard() {
    const isHeard = microphone === 'open' && isMicrophoneReady && connectionState === 'connected'
    if (!isHeard && !silences.has('off')) return
    for (const resolve of waitingToBeHeard) resolve()
    waitingToBeHeard = []
  }

  /** A seat alone opens no microphone: the device would ask for it, and show that it records. */
  async function followSilences() {
    if (silences.has('listener')) return turnMicrophone('closed')
    if (microphone !== 'closed') return turnMicrophone(silences.size ? 'silent' : 'open')
    const mayOpen = () => rtc !== null && silences.size === 0 && microphone === 'closed'
    if (!mayOpen()) return
    const { askMicrophone } = await import('../../platform/rtc')
    const isAllowed = await askMicrophone().catch(() => false)
    // The seat was lost, or it was switched off, while the user was asked.
    if (!mayOpen()) return
    if (isAllowed) turnMicrophone('open')
    else failMicrophone('denied')
  }

  function muteScreen(uid: number, muted: boolean) {
    attempt(() => rtc?.muteRemoteVideo(uid, muted))
    attempt(() => rtc?.muteRemoteAudio(uid, muted))
  }

  function forgetScreen() {
    myScreenUid = null
    attempt(() => rtc?.stopScreen())
  }

  return {
    /** Nothing happens when it is in that channel already. */
    async join({ appId, channel: wanted, token: first, uid }: VoiceAccess) {
      if (wanted === channel) return
      channel = wanted
      myUid = uid
      token = first
      microphone = 'closed'
      try {
        const { createRtc } = await import('../../platform/rtc')
        // Left, or in another channel, while it was loading.
        if (channel !== wanted) return
        rtc ??= createRtc(appId, events)
        rtc.join({ channel, uid, token })
        rtc.setSpeakerphone(isOnSpeaker)
        void followSilences()
      } catch {
        if (channel === wanted) channel = null
      }
    },

    leave() {
      channel = null
      microphone = 'closed'
      attempt(() => rtc?.leave())
    },

    /** The rights that came with a new role. */
    renewToken(newer: string) {
      token = newer
      attempt(() => rtc?.renewToken(newer))
    },

    /** Nobody hears me while there is any reason. */
    setSilent(reason: Silence, isSilent: boolean) {
      if (isSilent) silences.add(reason)
      else silences.delete(reason)
      void followSilences()
      checkHeard()
    },
    /** Resolves when others can hear the user, or the microphone is switched off before. */
    whenHeard: () =>
      new Promise<void>((resolve) => {
        waitingToBeHeard.push(resolve)
        checkHeard()
      }),
    /** Called when the microphone should open and does not; switched off and on again, it tries anew. */
    onMicFailure: micFailure.listen,

    /** Holds for later rooms too. */
    muteRemote(uid: number, muted: boolean) {
      if (muted) silenced.add(uid)
      else silenced.delete(uid)
      attempt(() => rtc?.muteRemoteAudio(uid, muted))
    },

    setSpeakerphone(on: boolean) {
      isOnSpeaker = on
      attempt(() => rtc?.setSpeakerphone(on))
    },
    isOnSpeakerphone: () => isOnSpeaker,

    /** The uids of all who speak now. Every listener has a place for one; a new one takes it over. */
    onVolume: volume.listen,
    /** Also called at once, when there is or was a connection. */
    onConnection(listener: (state: RtcConnectionState) => void) {
      const unsubscribe = connection.listen(listener)
      if (connectionState) listener(connectionState)
      return unsubscribe
    },
    onScreenLocal: screenLocal.listen,
    /** Null while the engine has joined no channel yet. */
    createPlayer: (video: boolean) => (rtc ? createPlayer(rtc, video) : null),
    currentChannel: () => (rtc ? channel : null),
    /** The connection is gone for good, until somebody leaves and joins again. */
    hasEnded: () => connectionState === 'failed' || connectionState === 'replaced',

    async startScreen(share: ScreenPublishArgs) {
      const sdk = rtc
      if (!sdk) return false
      // This device does not receive what it shares.
      myScreenUid = share.uid
      const started = await sdk.startScreen(share).catch(() => false)
      const isWanted = myScreenUid === share.uid
      if (started && isWanted) return true
      // Refused, or the room was left while the user still chose what to share.
      if (isWanted) myScreenUid = null
      attempt(() => sdk.stopScreen())
      return false
    },

    stopScreen: forgetScreen,
    renewScreenToken: (token: string) => attempt(() => rtc?.renewScreenToken(token)),

    /** Counts its watchers on this device: every `true` wants a `false`. */
    watchScreen(uid: number, on: boolean) {
      const before = watchers.get(uid) ?? 0
      const now = Math.max(0, before + (on ? 1 : -1))
      if (now > 0) watchers.set(uid, now)
      else watchers.delete(uid)
      if (now > 0 !== before > 0) muteScreen(uid, now === 0)
    },

    /** The address of a picture file, or null. */
    async snapshotScreen(uid: number) {
      if (!rtc || !watchers.has(uid)) return null
      const late = new Promise<null>((resolve) => setTimeout(resolve, SNAPSHOT_MS, null))
      return Promise.race([rtc.snapshot(uid).catch(() => null), late])
    },

    destroy() {
      if (myScreenUid !== null) forgetScreen()
      attempt(() => rtc?.destroy())
      rtc = null
      channel = null
      connectionState = null
      microphone = 'closed'
      silences.add('listener').add('off')
      checkHeard()
      isOnSpeaker = true
      watchers.clear()
    },
  }
}

/** The SDK's player; it forgives what it cannot do. `id` is for `RtcVideo`. */
function createPlayer(rtc: Rtc, video: boolean) {
  const state = place<RtcPlayerState>()
  const buffering = place<boolean>()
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
    setSpeed: (percent: number) => attempt(() => player.setSpeed(within(30, percent, 400))),
    setLoop: (on: boolean) => attempt(() => player.setLoop(on)),
    setVolume: (wanted: number) => attempt(() => player.setVolume(within(0, wanted, 100))),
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

const within = (least: number, value: number, most: number) =>
  Math.min(most, Math.max(least, Math.round(value)))

/** The SDK's state is what it is after a failing call; there is nobody who could mend it. */
function attempt<T>(call: () => T): T | undefined {
  try {
    return call()
  } catch (error) {
    console.warn('[live] voice', error)
    return undefined
  }
}

/** Room for one listener. */
function place<T>() {
  let held: ((news: T) => void) | null = null
  return {
    tell: (news: T) => held?.(news),
    clear: () => {
      held = null
    },
    listen(listener: (news: T) => void) {
      held = listener
      return () => {
        if (held === listener) held = null
      }
    },
  }
}

export type MediaPlayerHandle = NonNullable<ReturnType<typeof createPlayer>>

const engine = createVoiceEngine()

/** The one engine of this device. */
export const getLiveVoice = () => engine

/** Leaves the room's channel and lets go of the SDK. Joining again starts it anew. */
export const destroyLiveVoice = () => engine.destroy()
