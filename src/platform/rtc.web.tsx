/*
 * Implements the `Rtc` interface in browsers with WebRTC calls and media elements. `join` opens
 * the calls for a channel; a stream that arrives goes through `receive` into a media element named
 * after the member's uid, which `RtcVideo` looks up and displays. The two mute sets decide whether
 * a member's stream is wanted and whether its element is silent. A shared screen has calls of its
 * own, so it can start and stop without touching the microphone.
 */
import { useLayoutEffect, useRef } from 'react'
import { View } from 'react-native'
import type {
  CreateRtc,
  MicrophoneState,
  RtcVideo as RtcVideoType,
  ScreenPublishArgs,
} from './rtc.types'
import { openRtcCalls, type RtcCalls } from './rtcCalls.web'
import {
  addElement,
  playElement,
  removeElement,
  showElement,
  useMediaElements,
} from './rtcElements.web'
import { createElementPlayer } from './rtcPlayer.web'
import { measureVolume } from './rtcVolume.web'

export { useWaitsForTap } from './rtcElements.web'

/** Browsers ask when the microphone is opened. */
export const askMicrophone = async () => true

/** Browsers can't choose between speaker and earpiece. */
export const hasEarpiece: boolean = false

export const createRtc: CreateRtc = (_appId, events) => {
  const volume = measureVolume(events.onVolume)
  const withoutSound = new Set<number>()
  const withoutPicture = new Set<number>()
  let calls: RtcCalls | null = null
  let present = new Set<number>()
  let microphone: MediaStream | null = null
  let microphoneState: MicrophoneState = 'closed'
  let screen: { calls: RtcCalls; capture: MediaStream } | null = null

  async function openMicrophone() {
    try {
      const opened = await navigator.mediaDevices.getUserMedia({ audio: true })
      // The state may have changed while the browser asked. After open, closed, open, two requests
      // are pending: the first stream is kept and the second is stopped, or it would keep
      // recording.
      if (microphoneState === 'closed' || microphone) return stop(opened)
      microphone = opened
      publishMicrophone()
    } catch (error) {
      if (microphoneState === 'closed') return
      // Back to 'closed', so that the next `setMicrophone` asks again.
      microphoneState = 'closed'
      events.onMicFailure((error as Error).name === 'NotAllowedError' ? 'denied' : 'missing')
    }
  }

  function publishMicrophone() {
    const audio = microphone?.getAudioTracks()[0] ?? null
    // In 'silent', the track stays in the call but is disabled, so it sends silence.
    if (audio) audio.enabled = microphoneState === 'open'
    volume.follow(0, microphone)
    calls?.publish({ audio, video: null })
  }

  async function setMicrophone(state: MicrophoneState) {
    // Read before the state is overwritten. While a request is pending, a change from 'silent' to
    // 'open' doesn't ask again; `openMicrophone` applies the latest state when the stream arrives.
    const wasClosed = microphoneState === 'closed'
    microphoneState = state
    if (state === 'closed') {
      stop(microphone)
      microphone = null
    } else if (wasClosed) {
      await openMicrophone()
      return
    }
    publishMicrophone()
  }

  function leave() {
    calls?.close()
    calls = null
    present = new Set()
    void setMicrophone('closed')
  }

  function stopScreen() {
    screen?.calls.close()
    stop(screen?.capture)
    screen = null
  }

  function receive(uid: number, stream: MediaStream | null) {
    // An earlier element goes first, so a member has at most one. With null, nothing replaces it.
    removeElement(`uid-${uid}`)
    volume.follow(uid, stream)
    if (!stream) return
    const element = addElement(`uid-${uid}`)
    element.srcObject = stream
    element.muted = withoutSound.has(uid)
    void playElement(element)
  }

  const mark = (uids: Set<number>, uid: number, on: boolean) => {
    if (on) uids.add(uid)
    else uids.delete(uid)
    const element = useMediaElements.getState()[`uid-${uid}`]
    if (element) element.muted = withoutSound.has(uid)
    // With only the sound muted, the call continues for the picture. With both muted, `wants`
    // turns false and the update ends the call.
    calls?.update()
  }

  return {
    join({ uid: myUid, token }) {
      leave()
      calls = openRtcCalls(token, {
        onState: events.onConnection,
        onMembers(members) {
          const now = new Set(members.map(({ uid }) => uid))
          // If 3 and 5 were present and the list now has 5 and 8, only 8 is reported.
          const newcomers = [...now].filter((uid) => !present.has(uid))
          present = now
          for (const uid of newcomers) events.onJoined(uid)
        },
        wants: (uid) => uid !== myUid && !(withoutSound.has(uid) && withoutPicture.has(uid)),
        onStream: receive,
      })
    },
    leave,
    renewToken: (token) => calls?.renew(token),
    setMicrophone,
    muteRemoteAudio: (uid, muted) => mark(withoutSound, uid, muted),
    muteRemoteVideo: (uid, muted) => mark(withoutPicture, uid, muted),
    setSpeakerphone() {},
    createPlayer: (_video, playerEvents) => createElementPlayer(playerEvents),

    async startScreen(share) {
      stopScreen()
      const capture = await captureScreen(share).catch((error: Error) => {
        const reason = error.name === 'NotAllowedError' ? 'denied' : 'error'
        events.onScreen({ state: 'failed', reason })
        return null
      })
      const [video = null] = capture?.getVideoTracks() ?? []
      if (!capture || !video) return false
      const screenCalls = openRtcCalls(share.token, {
        onState() {},
        onMembers() {},
        wants: () => false,
        onStream() {},
      })
      screenCalls.publish({
        video,
        audio: capture.getAudioTracks()[0] ?? null,
        encodingFor: (viewers) => screenEncoding(share, viewers),
      })
      screen = { calls: screenCalls, capture }
      // The user can also stop sharing in the browser's own interface.
      video.onended = () => events.onScreen({ state: 'stopped', reason: 'system' })
      events.onScreen({ state: 'started' })
      return true
    },
    stopScreen,
    renewScreenToken: (token) => screen?.calls.renew(token),

    async snapshot(uid) {
      const element = useMediaElements.getState()[`uid-${uid}`]
      // The width is 0 until the video's size is known, so there is no frame to draw.
      if (!element?.videoWidth) return null
      const canvas = document.createElement('canvas')
      canvas.width = element.videoWidth
      canvas.height = element.videoHeight
      canvas.getContext('2d')?.drawImage(element, 0, 0)
      const picture = await new Promise<Blob | null>((done) => canvas.toBlob(done, 'image/jpeg'))
      // The URL keeps the picture in memory until it is revoked.
      return picture && URL.createObjectURL(picture)
    },

    destroy() {
      stopScreen()
      leave()
      volume.stop()
    },
  }
}

const stop = (stream: MediaStream | null | undefined) => {
  for (const track of stream?.getTracks() ?? []) track.stop()
}

/** Each viewer needs a separate stream. With more viewers, new ones get the lower resolution. */
const LARGE_PICTURES = 4

function screenEncoding({ height, kbps, low }: ScreenPublishArgs, viewers: number) {
  if (!low || viewers < LARGE_PICTURES) return { maxBitrate: kbps * 1000 }
  // `viewers` excludes the new one, so the fifth is the first to get `low`. Heights of 1080 and
  // 360 give a factor of 3; below 1, browsers would throw an error.
  return { maxBitrate: low.kbps * 1000, scaleResolutionDownBy: Math.max(1, height / low.height) }
}

const captureScreen = ({ withAudio, width, height, fps }: ScreenPublishArgs) => {
  // The longer side limits both directions, so that an upright window keeps its resolution: with
  // 1280 × 720, a window of 700 × 1200 isn't scaled down.
  const longer = Math.max(width, height)
  return navigator.mediaDevices.getDisplayMedia({
    audio: withAudio,
    video: { frameRate: { max: fps }, width: { max: longer }, height: { max: longer } },
  })
}

export const RtcVideo: RtcVideoType = ({ source, fit = 'contain', placeholder, style }) => {
  const name = 'uid' in source ? `uid-${source.uid}` : `player-${source.playerId}`
  const element = useMediaElements((elements) => elements[name])
  const place = useRef<View>(null)

  // Moves the element before the browser paints. `showElement` returns the cleanup, which gives
  // the element back to the previous place or the hidden container.
  useLayoutEffect(() => {
    if (!element) return
    element.style.objectFit = fit
    return showElement(element, place.current as unknown as HTMLElement)
  }, [element, fit])

  return (
    <>
      {!element && placeholder}
      <View ref={place} style={style} />
    </>
  )
}
