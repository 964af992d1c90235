import type { RtcConnectionState } from './rtc.types'
import { openRtcSocket, type RtcMember } from './rtcSocket.web'

/** Messages between members. The receiver of a stream starts the call. */
type Message = { call: string; want?: true; offer?: string; answer?: string; end?: true }

type Listeners = {
  onState(state: RtcConnectionState): void
  onMembers(members: RtcMember[]): void
  /** Returns whether this device wants to receive the streams of a member. */
  wants(uid: number): boolean
  /** Called with the streams of a member; null when the call has ended. */
  onStream(uid: number, stream: MediaStream | null): void
}

type RtcTracks = {
  audio: MediaStreamTrack | null
  video: MediaStreamTrack | null
  /** Returns the resolution for the next viewer, given the number of viewers. */
  encodingFor?(viewers: number): RTCRtpEncodingParameters
}

export type RtcCalls = ReturnType<typeof openRtcCalls>

type Call = { uid: number; peer: RTCPeerConnection }

const RETRY_MS = 1000
const GATHER_MS = 1000

/** Manages one-way calls, from each publisher to each listener. */
export function openRtcCalls(token: string, listeners: Listeners) {
  const sending = new Map<string, Call>()
  const receiving = new Map<string, Call>()
  let members: RtcMember[] = []
  let tracks: RtcTracks = { audio: null, video: null }

  const socket = openRtcSocket(token, {
    onState(state) {
      // The other members assume that a device without a socket has left.
      if (state !== 'connected') endAll()
      listeners.onState(state)
    },
    onMembers(now) {
      members = now
      const hasLeft = ({ uid }: Call) => !members.some((member) => member.uid === uid)
      for (const [id, call] of sending) if (hasLeft(call)) end(sending, id)
      listeners.onMembers(members)
      update()
    },
    // Messages of other members are not trusted: ignore invalid ones.
    onData: (uid, data) => void receive(uid, Object(data)).catch(() => {}),
  })

  function update() {
    const publishers = members.filter(({ uid, publish }) => publish && listeners.wants(uid))
    for (const [id, { uid }] of receiving) {
      if (!publishers.some((member) => member.uid === uid)) end(receiving, id)
    }
    const streaming = new Set([...receiving.values()].map(({ uid }) => uid))
    for (const { uid } of publishers) if (!streaming.has(uid)) requestStream(uid)
  }

  function requestStream(uid: number) {
    const id = crypto.randomUUID()
    receiving.set(id, { uid, peer: connection(receiving, id) })
    sendTo(uid, { call: id, want: true })
  }

  async function receive(uid: number, message: Message) {
    const { call: id, want, offer, answer, end: hasEnded } = message
    if (want) return offerMedia(uid, id)
    const sent = sending.get(id)
    if (sent?.uid === uid && answer) {
      await sent.peer.setRemoteDescription({ type: 'answer', sdp: answer })
    }
    if (sent?.uid === uid && hasEnded) end(sending, id)
    const streaming = receiving.get(id)
    if (streaming?.uid === uid && offer) await accept(id, streaming, offer)
  }

  async function accept(id: string, { uid, peer }: Call, offer: string) {
    await peer.setRemoteDescription({ type: 'offer', sdp: offer })
    sendTo(uid, { call: id, answer: await ownDescription(peer) })
    const stream = new MediaStream(peer.getReceivers().map(({ track }) => track))
    if (receiving.has(id)) listeners.onStream(uid, stream)
  }

  async function offerMedia(uid: number, id: string) {
    for (const [previousId, call] of sending) if (call.uid === uid) end(sending, previousId)
    const peer = connection(sending, id)
    sending.set(id, { uid, peer })
    // The audio track can be added later. A video track only exists if there is video: browsers delay
    // the sound until the first picture arrives.
    for (const kind of tracks.video ? (['audio', 'video'] as const) : (['audio'] as const)) {
      const encoding = kind === 'video' && tracks.encodingFor?.(sending.size - 1)
      const { sender } = peer.addTransceiver(kind, {
        direction: 'sendonly',
        ...(encoding && { sendEncodings: [encoding] }),
      })
      await sender.replaceTrack(tracks[kind])
    }
    sendTo(uid, { call: id, offer: await ownDescription(peer) })
  }

  function connection(calls: Map<string, Call>, id: string) {
    const peer = new RTCPeerConnection()
    peer.onconnectionstatechange = () => {
      if (peer.connectionState !== 'failed') return
      end(calls, id)
      setTimeout(update, RETRY_MS)
    }
    return peer
  }

  function end(calls: Map<string, Call>, id: string) {
    const call = calls.get(id)
    if (!call) return
    calls.delete(id)
    call.peer.close()
    if (calls === sending) return
    sendTo(call.uid, { call: id, end: true })
    listeners.onStream(call.uid, null)
  }

  function endAll() {
    for (const calls of [sending, receiving]) for (const id of calls.keys()) end(calls, id)
  }

  const sendTo = (uid: number, message: Message) => socket.send(uid, message)

  return {
    /** Sets the streams that this device sends to its listeners. */
    publish(now: RtcTracks) {
      tracks = now
      for (const { peer } of sending.values()) {
        const [audio, video] = peer.getSenders()
        void audio?.replaceTrack(tracks.audio)
        void video?.replaceTrack(tracks.video)
      }
    },
    renew: socket.renew,
    /** Starts and ends calls. Call it when the result of `wants` may have changed. */
    update,
    close() {
      endAll()
      members = []
      socket.close()
    },
  }
}

/** Waits for all ICE candidates, so that one message in each direction is enough. */
async function ownDescription(peer: RTCPeerConnection): Promise<string> {
  await peer.setLocalDescription()
  await new Promise<void>((resolve) => {
    const check = () => peer.iceGatheringState === 'complete' && resolve()
    peer.addEventListener('icegatheringstatechange', check)
    check()
    setTimeout(resolve, GATHER_MS)
  })
  return peer.localDescription?.sdp ?? ''
}
