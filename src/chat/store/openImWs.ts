import { type Frame, reconnectingSocket } from '../../api/reconnectingSocket'
import { IM_BASE } from '../../api/transport'

const CHAT_WS = `${IM_BASE.replace(/^http/, 'ws')}/ws`

export type ImSocket = { close(): void; connected(): boolean }

type Callbacks = {
  onStatus(status: 'connecting' | 'open' | 'closed'): void
  onReady(userId: number): void
  onEvent(frame: Frame): void
}

/** Stays connected with this token until it is closed. */
export function openImWs(token: string, { onStatus, onReady, onEvent }: Callbacks): ImSocket {
  let closed = false
  let heard: Frame[] = []

  /** What comes in one rush is told in one go, so that the screens are drawn once for all of it. */
  function tellSoon(frame: Frame) {
    heard.push(frame)
    if (heard.length > 1) return
    setTimeout(() => {
      const frames = heard
      heard = []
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
      else if (frame.type !== 'pong') tellSoon(frame)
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
