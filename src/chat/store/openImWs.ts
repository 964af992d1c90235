import { IM_BASE } from '../../api/transport'

export const CHAT_WS = `${IM_BASE.replace(/^http/, 'ws')}/ws`

const PING_MS = 25_000
const LONGEST_WAIT_MS = 30_000

/** An event as the service pushes it. Nothing in it is checked yet. */
export type ImFrame = { type: string; [field: string]: unknown }

export type ImSocket = { close(): void; connected(): boolean }

type Callbacks = {
  onStatus(status: 'connecting' | 'open' | 'closed'): void
  onReady(userId: number): void
  onEvent(frame: ImFrame): void
}

/** Stays connected with this token until it is closed. */
export function openImWs(token: string, { onStatus, onReady, onEvent }: Callbacks): ImSocket {
  let socket: WebSocket | null = null
  let closed = false
  let attempts = 0
  let reconnection: ReturnType<typeof setTimeout> | undefined
  let pings: ReturnType<typeof setInterval> | undefined
  /** Nothing has come since the last ping. */
  let silent = false
  let heard: ImFrame[] = []

  function connect() {
    if (closed || !token) return
    onStatus('connecting')
    try {
      socket = new WebSocket(CHAT_WS)
    } catch {
      return reconnectLater()
    }
    silent = false
    clearInterval(pings)
    pings = setInterval(() => {
      if (silent) return giveUp()
      silent = true
      send({ type: 'ping' })
    }, PING_MS)
    socket.onopen = () => {
      if (closed) return
      onStatus('open')
      send({ type: 'auth', token })
    }
    socket.onmessage = ({ data }) => {
      silent = false
      // A frame that was on its way when the socket closed may belong to another account.
      const frame = closed ? null : parseFrame(data)
      if (frame?.type === 'ready') {
        // Not earlier: a token that is refused must not be tried every second.
        attempts = 0
        onReady(Number(frame.userId))
      } else if (frame && frame.type !== 'pong') tellSoon(frame)
    }
    socket.onclose = ended
  }

  function ended() {
    clearInterval(pings)
    if (closed) return
    onStatus('closed')
    reconnectLater()
  }

  /** A phone that changes its network is not told that the old connection is dead. */
  function giveUp() {
    const dead = socket
    // It may report its end minutes later, or bring what the next one brings too.
    if (dead) dead.onopen = dead.onmessage = dead.onclose = null
    socket = null
    dead?.close()
    ended()
  }

  /** What comes in one rush is told in one go, so that the screens are drawn once for all of it. */
  function tellSoon(frame: ImFrame) {
    heard.push(frame)
    if (heard.length > 1) return
    setTimeout(() => {
      const frames = heard
      heard = []
      for (const each of frames) if (!closed) onEvent(each)
    })
  }

  function reconnectLater() {
    reconnection = setTimeout(connect, Math.min(LONGEST_WAIT_MS, 1000 * 2 ** attempts))
    attempts++
  }

  function send(frame: object) {
    try {
      socket?.send(JSON.stringify(frame))
    } catch {
      // The socket is about to close, and the next one starts anew.
    }
  }

  connect()
  return {
    close() {
      closed = true
      clearTimeout(reconnection)
      clearInterval(pings)
      try {
        socket?.close()
      } catch {
        // It never opened.
      }
      socket = null
      onStatus('closed')
    },
    connected: () => socket?.readyState === 1,
  }
}

function parseFrame(data: unknown): ImFrame | null {
  try {
    const frame = JSON.parse(String(data))
    return typeof frame?.type === 'string' ? frame : null
  } catch {
    return null
  }
}
