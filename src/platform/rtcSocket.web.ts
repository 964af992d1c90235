import type { RtcConnectionState } from './rtc.types'
import { webHost } from './settings'

export type RtcMember = { uid: number; publish: boolean }

type Listeners = {
  onState(state: RtcConnectionState): void
  onMembers(members: RtcMember[]): void
  onData(uid: number, data: unknown): void
}

type RtcSocket = {
  send(uid: number, data: unknown): void
  renew(token: string): void
  close(): void
}

const FINAL_CODES: Record<number, RtcConnectionState> = { 4401: 'failed', 4409: 'replaced' }

/** Introduces the members of a voice channel to each other; see rtc.types. */
export function openRtcSocket(firstToken: string, listeners: Listeners): RtcSocket {
  let token = firstToken
  let socket: WebSocket
  let isClosed = false
  let attempts = 0
  let isConnected = false
  let retry: ReturnType<typeof setTimeout> | undefined

  const send = (frame: object) => {
    if (socket.readyState === WebSocket.OPEN) socket.send(JSON.stringify(frame))
  }

  function connect() {
    socket = new WebSocket(`${webHost.replace(/^http/, 'ws')}/api/live/rtc`)
    socket.onopen = () => send({ type: 'join', token })
    socket.onmessage = ({ data }) => {
      if (isClosed) return
      const frame = JSON.parse(data)
      if (frame.type === 'from') listeners.onData(frame.uid, frame.data)
      if (frame.type !== 'members') return
      attempts = 0
      if (!isConnected) listeners.onState('connected')
      isConnected = true
      listeners.onMembers(frame.members)
    }
    socket.onclose = ({ code }) => {
      if (isClosed) return
      isConnected = false
      const end = FINAL_CODES[code]
      if (end) return listeners.onState(end)
      listeners.onState('reconnecting')
      retry = setTimeout(connect, Math.min(30_000, 1000 * 2 ** attempts++))
    }
  }

  listeners.onState('connecting')
  connect()

  return {
    send: (uid, data) => send({ type: 'to', uid, data }),
    renew(newer) {
      token = newer
      send({ type: 'join', token })
    },
    close() {
      isClosed = true
      clearTimeout(retry)
      socket.close()
    },
  }
}
