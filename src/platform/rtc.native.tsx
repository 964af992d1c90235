/*
 * Implements the `Rtc` interface on phones with the Agora SDK. `createRtc` starts an engine and
 * returns an object whose methods control it, while SDK callbacks go through `eventHandler`, which
 * translates them into `RtcEvents`. A shared screen uses a second connection of the same engine,
 * kept in `screen`; the handler reads that variable to tell the events of the two connections
 * apart. Media players are created by the same engine and their `destroy` calls it, so it belongs
 * before the `destroy` of the engine. `RtcVideo` draws a remote member or a player by its id.
 */
import { requestRecordingPermissionsAsync } from 'expo-audio'
import { cacheDirectory } from 'expo-file-system/legacy'
import {
  type ChannelMediaOptions,
  ChannelProfileType,
  ClientRoleType,
  ConnectionChangedReasonType,
  ConnectionStateType,
  createAgoraRtcEngine,
  type IMediaPlayerSourceObserver,
  type IRtcEngineEventHandler,
  type IRtcEngineEx,
  LocalVideoStreamReason,
  LocalVideoStreamState,
  MediaPlayerEvent,
  MediaPlayerState,
  RenderModeType,
  type RtcConnection,
  RtcSurfaceView,
  ScreenScenarioType,
  StreamFallbackOptions,
  VideoSourceType,
} from 'react-native-agora'
import type {
  CreateRtc,
  Rtc,
  RtcConnectionState,
  RtcEvents,
  RtcPlayer,
  RtcPlayerEvents,
  RtcPlayerState,
  RtcVideo as RtcVideoType,
  ScreenLocalEvent,
} from './rtc.types'

/** Asks for the microphone. Returns false if the user refuses. */
export const askMicrophone = async () => (await requestRecordingPermissionsAsync()).granted

/** Only browsers need a tap before they play sound. */
export const useWaitsForTap = () => false

/** Whether the app can play sound through the earpiece. */
export const hasEarpiece: boolean = true

/** The SDK returns negative numbers for errors. */
function must(result: number): void {
  if (result < 0) throw new Error(`voice SDK: ${result}`)
}

/**
 * Role and microphone track change together, because in a live channel only a broadcaster can
 * publish.
 */
const publishing = (publish: boolean): ChannelMediaOptions => ({
  clientRoleType: publish
    ? ClientRoleType.ClientRoleBroadcaster
    : ClientRoleType.ClientRoleAudience,
  publishMicrophoneTrack: publish,
})

export const createRtc: CreateRtc = (appId, events) => {
  const sdk = createAgoraRtcEngine() as IRtcEngineEx
  must(sdk.initialize({ appId }))
  must(sdk.enableAudio())
  sdk.setDefaultAudioRouteToSpeakerphone(true)

  let screen: RtcConnection | null = null
  let hasVideo = false
  // Functions that resolve waiting `snapshot` calls, by the file path that the SDK repeats in its
  // callback.
  const snapshots = new Map<string, (taken: boolean) => void>()
  const handler = eventHandler(events, snapshots, () => screen)
  sdk.registerEventHandler(handler)
  // Reports the volumes every 300 ms.
  sdk.enableAudioVolumeIndication(300, 3, true)

  /** Required to display video. Does not open the camera. */
  function enableVideo() {
    if (hasVideo) return
    hasVideo = true
    sdk.enableVideo()
    sdk.enableLocalVideo(false)
  }

  function stopScreen() {
    const connection = screen
    // Cleared before the capture stops: the handler drops a 'stopped' event while `screen` is
    // null, so only a stop from outside the app reaches `onScreen`.
    screen = null
    if (connection) sdk.leaveChannelEx(connection)
    sdk.stopScreenCapture()
  }

  const rtc: Rtc = {
    // Throws at once if the SDK rejects the call; later failures arrive through `onConnection`.
    // Video isn't subscribed automatically, so a picture needs `muteRemoteVideo(uid, false)`.
    join({ channel, token, uid }) {
      must(
        sdk.joinChannel(token, channel, uid, {
          ...publishing(false),
          channelProfile: ChannelProfileType.ChannelProfileLiveBroadcasting,
          autoSubscribeAudio: true,
          autoSubscribeVideo: false,
          publishCameraTrack: false,
          publishMediaPlayerAudioTrack: false,
          publishMediaPlayerVideoTrack: false,
        }),
      )
      // On a weak network, viewers drop to the smaller stream that `startScreen` publishes if it
      // gets `low`.
      sdk.setRemoteSubscribeFallbackOption(StreamFallbackOptions.StreamFallbackOptionVideoStreamLow)
    },
    leave: () => void sdk.leaveChannel(),
    renewToken: (token) => void sdk.renewToken(token),
    // 'closed' mutes and returns to the audience, 'silent' mutes but stays a publishing
    // broadcaster, 'open' sends sound. Going from 'silent' to 'open' thus needs no change of role.
    setMicrophone(state) {
      sdk.muteLocalAudioStream(state !== 'open')
      sdk.updateChannelMediaOptions(publishing(state !== 'closed'))
    },
    muteRemoteAudio: (uid, muted) => void sdk.muteRemoteAudioStream(uid, muted),
    muteRemoteVideo(uid, muted) {
      if (!muted) enableVideo()
      sdk.muteRemoteVideoStream(uid, muted)
    },
    setSpeakerphone: (on) => void sdk.setEnableSpeakerphone(on),

    createPlayer(video, playerEvents) {
      if (video) enableVideo()
      return createSdkPlayer(sdk, playerEvents)
    },

    async startScreen({ channel, uid, token, withAudio, low, width, height, fps, kbps }) {
      enableVideo()
      sdk.setScreenCaptureScenario(ScreenScenarioType.ScreenScenarioDocument)
      const connection = { channelId: channel, localUid: uid }
      // Set before the capture and the join, so that the handler recognizes early events of this
      // connection and `stopScreen` can leave it after a failure.
      screen = connection
      try {
        must(
          sdk.startScreenCapture({
            captureVideo: true,
            videoParams: { dimensions: { width, height }, frameRate: fps, bitrate: kbps },
            captureAudio: withAudio,
            ...(withAudio && {
              audioParams: { sampleRate: 16000, channels: 2, captureSignalVolume: 100 },
            }),
          }),
        )
        // Joins with the screen's own uid and only publishes. The sound and video of other members
        // keep coming through the main connection.
        must(
          sdk.joinChannelEx(token, connection, {
            channelProfile: ChannelProfileType.ChannelProfileLiveBroadcasting,
            clientRoleType: ClientRoleType.ClientRoleBroadcaster,
            publishScreenCaptureVideo: true,
            publishScreenCaptureAudio: withAudio,
            publishMicrophoneTrack: false,
            publishCameraTrack: false,
            autoSubscribeAudio: false,
            autoSubscribeVideo: false,
          }),
        )
      } catch {
        // Also undoes a capture that started before the join failed.
        stopScreen()
        return false
      }
      if (low) {
        const { width, height, fps, kbps } = low
        const stream = { dimensions: { width, height }, framerate: fps, kBitrate: kbps }
        sdk.enableDualStreamModeEx(true, stream, connection)
      }
      // A device does not receive its own screen.
      sdk.muteRemoteAudioStream(uid, true)
      sdk.muteRemoteVideoStream(uid, true)
      return true
    },
    stopScreen,
    renewScreenToken(token) {
      if (screen) sdk.updateChannelMediaOptionsEx({ token }, screen)
    },

    async snapshot(uid) {
      const file = `${cacheDirectory}vx-screen-snap-${Date.now()}.jpg`
      const path = file.replace(/^file:\/\//, '')
      const isTaken = await new Promise<boolean>((resolve) => {
        // Registered before the SDK call, so that the callback finds it. A negative result is an
        // error, so the promise then resolves without waiting for the callback.
        snapshots.set(path, resolve)
        if (sdk.takeSnapshot(uid, path) < 0) resolve(false)
      })
      snapshots.delete(path)
      return isTaken ? file : null
    },

    destroy() {
      if (screen) stopScreen()
      sdk.leaveChannel()
      sdk.unregisterEventHandler(handler)
      // Comes last, because it ends the engine that the calls above still use.
      sdk.release()
    },
  }
  return rtc
}

function eventHandler(
  events: RtcEvents,
  snapshots: Map<string, (taken: boolean) => void>,
  screen: () => RtcConnection | null,
): IRtcEngineEventHandler {
  // Without the check for undefined, a connection without a uid would count as the screen while
  // nothing is shared, because both sides would be undefined.
  const isScreen = ({ localUid }: RtcConnection) =>
    localUid !== undefined && localUid === screen()?.localUid
  return {
    onAudioVolumeIndication: (_connection, speakers) =>
      events.onVolume(speakers.map(({ uid = 0, volume = 0 }) => ({ uid, volume }))),
    onConnectionStateChanged(connection, state, reason) {
      // The screen's connection must not change the reported state of the main one.
      if (isScreen(connection)) return
      const isReplaced = reason === ConnectionChangedReasonType.ConnectionChangedSameUidLogin
      // The reason decides first. States without an entry in the table, such as disconnected,
      // become 'connecting'.
      events.onConnection(isReplaced ? 'replaced' : (connectionStates[state] ?? 'connecting'))
    },
    onUserJoined(connection, uid) {
      if (!isScreen(connection)) events.onJoined(uid)
    },
    onSnapshotTaken: (_connection, _uid, path, _width, _height, error) =>
      snapshots.get(path)?.(error === 0),
    onLocalVideoStateChanged(source, state, reason) {
      const event = source === VideoSourceType.VideoSourceScreen && screenEvent(state, reason)
      if (event && (event.state !== 'stopped' || screen())) events.onScreen(event)
    },
  }
}

const connectionStates: Partial<Record<ConnectionStateType, RtcConnectionState>> = {
  [ConnectionStateType.ConnectionStateConnected]: 'connected',
  [ConnectionStateType.ConnectionStateReconnecting]: 'reconnecting',
  [ConnectionStateType.ConnectionStateFailed]: 'failed',
}

const denials = [
  LocalVideoStreamReason.LocalVideoStreamReasonScreenCaptureNoPermission,
  LocalVideoStreamReason.LocalVideoStreamReasonDeviceNoPermission,
]

/**
 * Every state besides stopped and failed counts as started, so one share can report 'started' more
 * than once.
 */
function screenEvent(
  state: LocalVideoStreamState,
  reason: LocalVideoStreamReason,
): ScreenLocalEvent {
  switch (state) {
    case LocalVideoStreamState.LocalVideoStreamStateStopped:
      return { state: 'stopped', reason: 'system' }
    case LocalVideoStreamState.LocalVideoStreamStateFailed:
      return { state: 'failed', reason: denials.includes(reason) ? 'denied' : 'error' }
    default:
      return { state: 'started' }
  }
}

const playerStates: Partial<Record<MediaPlayerState, RtcPlayerState>> = {
  [MediaPlayerState.PlayerStateIdle]: 'idle',
  [MediaPlayerState.PlayerStateOpening]: 'opening',
  [MediaPlayerState.PlayerStateOpenCompleted]: 'ready',
  [MediaPlayerState.PlayerStatePlaying]: 'playing',
  [MediaPlayerState.PlayerStatePaused]: 'paused',
  [MediaPlayerState.PlayerStatePlaybackCompleted]: 'completed',
  [MediaPlayerState.PlayerStatePlaybackAllLoopsCompleted]: 'completed',
  [MediaPlayerState.PlayerStateFailed]: 'failed',
}

/**
 * True means that buffering starts, false that it ends. Events without an entry don't concern it.
 */
const bufferings: Partial<Record<MediaPlayerEvent, boolean>> = {
  [MediaPlayerEvent.PlayerEventBufferLow]: true,
  [MediaPlayerEvent.PlayerEventFreezeStart]: true,
  [MediaPlayerEvent.PlayerEventBufferRecover]: false,
  [MediaPlayerEvent.PlayerEventFreezeStop]: false,
}

function createSdkPlayer(sdk: IRtcEngineEx, events: RtcPlayerEvents): RtcPlayer | null {
  const player = sdk.createMediaPlayer()
  if (!player) return null
  const observer: IMediaPlayerSourceObserver = {
    onPlayerSourceStateChanged(state) {
      const mapped = playerStates[state]
      if (mapped) events.onState(mapped)
    },
    onPlayerEvent(event) {
      const isBuffering = bufferings[event]
      // Compares with undefined, because false is a valid value that ends the buffering.
      if (isBuffering !== undefined) events.onBuffering(isBuffering)
    },
  }
  player.registerPlayerSourceObserver(observer)
  return {
    id: player.getMediaPlayerId(),
    // Throws on an error, unlike controls such as `play` and `seek`, which ignore the SDK's
    // result.
    open: (url, startMs) => must(player.open(url, startMs)),
    play: () => void player.play(),
    pause: () => void player.pause(),
    stop: () => void player.stop(),
    seek: (ms) => void player.seek(ms),
    setSpeed: (percent) => void player.setPlaybackSpeed(percent),
    // -1 repeats without end, 0 plays once.
    setLoop: (on) => void player.setLoopCount(on ? -1 : 0),
    setVolume: (volume) => void player.adjustPlayoutVolume(volume),
    position: () => player.getPlayPosition(),
    duration: () => player.getDuration(),
    destroy() {
      player.stop()
      // The observer has to go while the player still exists.
      player.unregisterPlayerSourceObserver(observer)
      sdk.destroyMediaPlayer(player)
    },
  }
}

export const RtcVideo: RtcVideoType = ({ source, fit = 'contain', style }) => {
  const renderMode =
    fit === 'cover' ? RenderModeType.RenderModeHidden : RenderModeType.RenderModeFit
  const { VideoSourceMediaPlayer, VideoSourceRemote } = VideoSourceType
  // The SDK finds remote video by the member's uid, but a player's picture by the player's id.
  const canvas =
    'uid' in source
      ? { uid: source.uid, sourceType: VideoSourceRemote, renderMode }
      : { mediaPlayerId: source.playerId, sourceType: VideoSourceMediaPlayer, renderMode }
  return <RtcSurfaceView canvas={canvas} style={style} />
}
