import type { RtcConnectionState } from './rtc.types'
import { openRtcSocket, type RtcMember } from './rtcSocket.web'

/** What members say to each other. Whoever wants to hear somebody opens the call. */
type Message = { call: string; want?: true; offer?: string; answer?: string; end?: true }

type Listeners = {
  onState(state: RtcConnectionState): void
  onMembers(members: RtcMember[]): void
  /** Whether this device wants to hear or see a member who may publish. */
  wants(uid: number): boolean
  /** What a member sends now; null when the call ended. */
  onStream(uid: number, stream: MediaStream | null): void
}

type RtcTracks = {
  audio: MediaStreamTrack | null
  video: MediaStreamTrack | null
  /** How large the picture may be for the next one who wants it, knowing how many have it. */
  encodingFor?(viewers: number): RTCRtpEncodingParameters
}

export type RtcCalls = ReturnType<typeof openRtcCalls>

type Call = { uid: number; peer: RTCPeerConnection }

const AGAIN_MS = 1000
const GATHER_MS = 1000

/** Every call carries sound and pictures one way, from whoever publishes to one who listens. */
export function openRtcCalls(token: string, listeners: Listeners) {
  const sending = new Map<string, Call>()
  const receiving = new Map<string, Call>()
  let members: RtcMember[] = []
  let tracks: RtcTracks = { audio: null, video: null }

  const socket = openRtcSocket(token, {
    onState(state) {
      // Without its socket the others count this device as gone.
      if (state !== 'connected') endAll()
      listeners.onState(state)
    },
    onMembers(now) {
      members = now
      const isGone = ({ uid }: Call) => !members.some((member) => member.uid === uid)
      for (const [id, call] of sending) if (isGone(call)) end(sending, id)
      listeners.onMembers(members)
      update()
    },
    // Others may say anything; what makes no sense connects nobody.
    onData: (uid, data) => void receive(uid, Object(data)).catch(() => {}),
  })

  function update() {
    const wanted = members.filter(({ uid, publish }) => publish && listeners.wants(uid))
    for (const [id, { uid }] of receiving) {
      if (!wanted.some((member) => member.uid === uid)) end(receiving, id)
    }
    const heard = new Set([...receiving.values()].map(({ uid }) => uid))
    for (const { uid } of wanted) if (!heard.has(uid)) ask(uid)
  }

  function ask(uid: number) {
    const id = crypto.randomUUID()
    receiving.set(id, { uid, peer: connection(receiving, id) })
    say(uid, { call: id, want: true })
  }

  async function receive(uid: number, message: Message) {
    const { call: id, want, offer, answer, end: isOver } = message
    if (want) return offerMedia(uid, id)
    const sent = sending.get(id)
    if (sent?.uid === uid && answer) {
      await sent.peer.setRemoteDescription({ type: 'answer', sdp: answer })
    }
    if (sent?.uid === uid && isOver) end(sending, id)
    const heard = receiving.get(id)
    if (heard?.uid === uid && offer) await accept(id, heard, offer)
  }

  async function accept(id: string, { uid, peer }: Call, offer: string) {
    await peer.setRemoteDescription({ type: 'offer', sdp: offer })
    say(uid, { call: id, answer: await ownDescription(peer) })
    const stream = new MediaStream(peer.getReceivers().map(({ track }) => track))
    if (receiving.has(id)) listeners.onStream(uid, stream)
  }

  async function offerMedia(uid: number, id: string) {
    for (const [former, call] of sending) if (call.uid === uid) end(sending, former)
    const peer = connection(sending, id)
    sending.set(id, { uid, peer })
    // The place for sound waits for a microphone. One for pictures is only there when they come:
    // browsers keep the sound back until they see the first.
    for (const kind of tracks.video ? (['audio', 'video'] as const) : (['audio'] as const)) {
      const encoding = kind === 'video' && tracks.encodingFor?.(sending.size - 1)
      const { sender } = peer.addTransceiver(kind, {
        direction: 'sendonly',
        ...(encoding && { sendEncodings: [encoding] }),
      })
      await sender.replaceTrack(tracks[kind])
    }
    say(uid, { call: id, offer: await ownDescription(peer) })
  }

  function connection(calls: Map<string, Call>, id: string) {
    const peer = new RTCPeerConnection()
    peer.onconnectionstatechange = () => {
      if (peer.connectionState !== 'failed') return
      end(calls, id)
      setTimeout(update, AGAIN_MS)
    }
    return peer
  }

  function end(calls: Map<string, Call>, id: string) {
    const call = calls.get(id)
    if (!call) return
    calls.delete(id)
    call.peer.close()
    if (calls === sending) return
    say(call.uid, { call: id, end: true })
    listeners.onStream(call.uid, null)
  }

  function endAll() {
    for (const calls of [sending, receiving]) for (const id of calls.keys()) end(calls, id)
  }

  const say = (uid: number, message: Message) => socket.send(uid, message)

  return {
    /** What this device sends, to everybody who wants it. */
    publish(now: RtcTracks) {
      tracks = now
      for (const { peer } of sending.values()) {
        const [audio, video] = peer.getSenders()
        void audio?.replaceTrack(tracks.audio)
        void video?.replaceTrack(tracks.video)
      }
    },
    renew: socket.renew,
    /** Opens and ends calls after `wants` may answer differently. */
    update,
    close() {
      endAll()
      members = []
      socket.close()
    },
  }
}

/** With all ways to reach this device in it: one message each way connects two members. */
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
