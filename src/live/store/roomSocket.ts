import { type Frame, reconnectingSocket } from '../../api/reconnectingSocket'
import { LIVE_BASE } from '../../api/transport'

export const LIVE_WS = `${LIVE_BASE.replace(/^http/, 'ws')}/ws`

const PING_MS = 25_000
/** Delays the first clock measurement until the connection has settled. */
const FIRST_PING_MS = 400
const REFUSED = 4401

export type SocketStatus = 'connecting' | 'open' | 'closed'

/** Times in milliseconds; null if the service left one out. */
export type PongInfo = { t: number | null; serverTs: number | null; rtt: number | null }

export type LiveSocketHandlers = {
  onStatus?(status: SocketStatus): void
  onPong?(info: PongInfo): void
  onReady?(userId: number): void
  /** Called when the service refuses the session token. */
  onRefused?(): void
  onEvent?(frame: Frame): void
}

export type LiveSocketHandle = {
  /** Closes the socket; no handler is called afterwards. */
  close(): void
}

/** Opens the socket of a room. It reconnects by itself, each time with the current session token. */
export function openLiveWs(
  readToken: () => Promise<string | null>,
  roomId: number,
  handlers: LiveSocketHandlers,
): LiveSocketHandle {
  const inPing = () => ({ t: Date.now() })
  const socket = reconnectingSocket(LIVE_WS, {
    pingMs: PING_MS,
    inPing,
    onTry: () => handlers.onStatus?.('connecting'),
    onOpen() {
      handlers.onStatus?.('open')
      void readToken().then((token) => socket.send({ type: 'auth', token }))
      setTimeout(() => socket.send({ type: 'ping', ...inPing() }), FIRST_PING_MS)
    },
    onFrame(frame) {
      if (frame.type === 'ready') {
        socket.send({ type: 'join_room', roomId })
        handlers.onReady?.(Number(frame.userId))
      } else if (frame.type === 'pong') {
        const t = numberOrNull(frame.t)
        const rtt = t === null ? null : Date.now() - t
        handlers.onPong?.({ t, serverTs: numberOrNull(frame.serverTs), rtt })
      } else handlers.onEvent?.(frame)
    },
    onDrop(code) {
      handlers.onStatus?.('closed')
      if (code === REFUSED) handlers.onRefused?.()
    },
  })
  return {
    close() {
      socket.send({ type: 'leave_room', roomId })
      socket.close()
    },
  }
}

const numberOrNull = (value: unknown) => (typeof value === 'number' ? value : null)
