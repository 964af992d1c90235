import { type Frame, reconnectingSocket } from '../../api/reconnectingSocket'
import { LIVE_BASE } from '../../api/transport'

export const LIVE_WS = `${LIVE_BASE.replace(/^http/, 'ws')}/ws`

const PING_MS = 25_000
/** The first measurement of the clock waits until the connection has settled. */
const FIRST_PING_MS = 400
const REFUSED = 4401

export type SocketStatus = 'connecting' | 'open' | 'closed'

/** Times in milliseconds; null when the service left one out. */
export type PongInfo = { t: number | null; serverTs: number | null; rtt: number | null }

export type LiveSocketHandlers = {
  onStatus?(status: SocketStatus): void
  onPong?(info: PongInfo): void
  onReady?(userId: number): void
  /** The service did not take the token, or takes it no longer. */
  onRefused?(): void
  onEvent?(frame: Frame): void
}

export type LiveSocketHandle = {
  /** Leaves the room's socket for good; no handler is called any more. */
  close(): void
}

/**
 * The socket of one room. It comes back by itself after every drop, with the token of that moment:
 * whoever proves more about themselves on the way goes on under a new one.
 */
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
