import { LIVE_BASE } from '../../api/transport'

export const LIVE_WS = `${LIVE_BASE.replace(/^http/, 'ws')}/ws`

const PING_MS = 25_000
/** The first measurement of the clock waits until the connection has settled. */
const FIRST_PING_MS = 400

export type SocketStatus = 'connecting' | 'open' | 'closed'

export type LiveFrame = { type: string; [field: string]: unknown }

/** Times in milliseconds; null when the service left one out. */
export type PongInfo = { t: number | null; serverTs: number | null; rtt: number | null }

export type LiveSocketHandlers = {
  onStatus?(status: SocketStatus): void
  onPong?(info: PongInfo): void
  onReady?(userId: number): void
  /** The service did not take the token, or takes it no longer. */
  onRefused?(): void
  onEvent?(frame: LiveFrame): void
}

export type LiveSocketHandle = {
  /** Leaves the room's socket for good; no handler is called any more. */
  close(): void
}

const REFUSED = 4401

/**
 * The socket of one room. It comes back by itself after every drop, with the token of that moment:
 * whoever proves more about themselves on the way goes on under a new one.
 */
export function openLiveWs(
  readToken: () => Promise<string | null>,
  roomId: number,
  handlers: LiveSocketHandlers,
): LiveSocketHandle {
  let socket: WebSocket | null = null
  let closed = false
  let attempts = 0
  let retry: ReturnType<typeof setTimeout> | undefined
  let pings: ReturnType<typeof setInterval> | undefined
  let firstPing: ReturnType<typeof setTimeout> | undefined

  const send = (frame: LiveFrame) => {
    if (socket?.readyState === 1) socket.send(JSON.stringify(frame))
  }
  const ping = () => send({ type: 'ping', t: Date.now() })
  const stopPings = () => {
    clearInterval(pings)
    clearTimeout(firstPing)
  }

  function connect() {
    if (closed) return
    handlers.onStatus?.('connecting')
    try {
      socket = new WebSocket(LIVE_WS)
    } catch {
      return reconnectLater()
    }
    socket.onopen = () => {
      if (closed) return
      attempts = 0
      handlers.onStatus?.('open')
      void readToken().then((token) => !closed && send({ type: 'auth', token }))
      stopPings()
      pings = setInterval(ping, PING_MS)
      firstPing = setTimeout(ping, FIRST_PING_MS)
    }
    socket.onmessage = ({ data }) => {
      const frame = parse(data)
      if (frame && !closed) receive(frame)
    }
    socket.onclose = ({ code }) => {
      stopPings()
      if (closed) return
      handlers.onStatus?.('closed')
      if (code === REFUSED) handlers.onRefused?.()
      reconnectLater()
    }
  }

  function reconnectLater() {
    retry = setTimeout(connect, Math.min(30_000, 1000 * 2 ** attempts))
    attempts++
  }

  function receive(frame: LiveFrame) {
    if (frame.type === 'ready') {
      send({ type: 'join_room', roomId })
      handlers.onReady?.(Number(frame.userId))
    } else if (frame.type === 'pong') {
      const t = numberOrNull(frame.t)
      const rtt = t === null ? null : Date.now() - t
      handlers.onPong?.({ t, serverTs: numberOrNull(frame.serverTs), rtt })
    } else {
      handlers.onEvent?.(frame)
    }
  }

  connect()

  return {
    close() {
      if (closed) return
      closed = true
      clearTimeout(retry)
      stopPings()
      send({ type: 'leave_room', roomId })
      socket?.close()
      socket = null
    },
  }
}

const numberOrNull = (value: unknown) => (typeof value === 'number' ? value : null)

function parse(data: unknown): LiveFrame | null {
  try {
    const frame = JSON.parse(String(data))
    return frame?.type ? frame : null
  } catch {
    return null
  }
}
