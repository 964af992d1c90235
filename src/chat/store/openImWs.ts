import { type Frame, reconnectingSocket } from '../../api/reconnectingSocket'
import { IM_BASE } from '../../api/transport'

const CHAT_WS = `${IM_BASE.replace(/^http/, 'ws')}/ws`

export type ImSocket = { close(): void; connected(): boolean }

type Callbacks = {
  onStatus(status: 'connecting' | 'open' | 'closed'): void
  onReady(userId: number): void
  onEvent(frame: Frame): void
}

/** Opens the chat socket, which reconnects with the same token until it is closed. */
export function openImWs(token: string, { onStatus, onReady, onEvent }: Callbacks): ImSocket {
  let closed = false
  let queued: Frame[] = []

  /** Handles frames that arrive together in one go, so that the screens render only once. */
  function queueFrame(frame: Frame) {
    queued.push(frame)
    if (queued.length > 1) return
    setTimeout(() => {
      const frames = queued
      queued = []
      for (const each of frames) if (!closed) onEvent(each)
    })
  }

  const socket = reconnectingSocket(CHAT_WS, {
    pingMs: 25_000,
    signsIn: true,
    onTry: () => onStatus('connecting'),
    onOpen() {
      onStatus('open')
      socket.send({ type: 'auth', token })
    },
    onFrame(frame) {
      if (frame.type === 'ready') onReady(Number(frame.userId))
      else if (frame.type !== 'pong') queueFrame(frame)
    },
    onDrop: () => onStatus('closed'),
  })
  return {
    connected: socket.connected,
    close() {
      closed = true
      socket.close()
      onStatus('closed')
    },
  }
}
