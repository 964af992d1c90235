/** What a service pushes. Nothing in it is checked yet. */
export type Frame = { type: string; [field: string]: unknown }

type Handlers = {
  /** A try begins. */
  onTry?(): void
  /** The line is there: whatever happened before was not told over it. */
  onOpen?(): void
  onFrame(frame: Frame): void
  /** It dropped, and comes back by itself unless it is closed now. */
  onDrop?(code?: number): void
  /**
   * How often the service is pinged. A phone that changes its network is not told that the old line is
   * dead: one on which nothing has come since the last ping is given up.
   */
  pingMs?: number
  /** What a ping says beyond that it is one. */
  inPing?(): object
  /** The service may still refuse whoever has a line: not before it speaks all is well. */
  signsIn?: boolean
}

const MAX_BACKOFF_MS = 30_000

/** A web socket that connects again after every drop, later each time, until it is closed. */
export function reconnectingSocket(address: string, handlers: Handlers) {
  const { onTry, onOpen, onFrame, onDrop, pingMs, inPing, signsIn } = handlers
  let socket: WebSocket | undefined
  let closed = false
  let attempts = 0
  let timer: ReturnType<typeof setTimeout> | undefined
  let pings: ReturnType<typeof setInterval> | undefined
  let isSilent = false

  const send = (frame: object) => {
    if (socket?.readyState === 1) socket.send(JSON.stringify(frame))
  }

  function connect() {
    onTry?.()
    try {
      socket = new WebSocket(address)
    } catch {
      return connectLater()
    }
    isSilent = false
    if (pingMs) pings = setInterval(ping, pingMs)
    socket.onopen = () => {
      if (!signsIn) attempts = 0
      if (!closed) onOpen?.()
    }
    socket.onmessage = ({ data }) => {
      isSilent = false
      // What was on its way when the socket closed may belong to another wallet or account.
      const frame = closed ? null : parse(data)
      if (!frame) return
      attempts = 0
      onFrame(frame)
    }
    socket.onclose = (event) => drop(event?.code)
  }

  function ping() {
    if (!isSilent) {
      isSilent = true
      return send({ type: 'ping', ...inPing?.() })
    }
    const dead = socket
    // It may report its end minutes later, or bring what the next one brings too.
    if (dead) dead.onopen = dead.onmessage = dead.onclose = null
    dead?.close()
    drop()
  }

  function drop(code?: number) {
    clearInterval(pings)
    if (closed) return
    onDrop?.(code)
    if (!closed) connectLater()
  }

  function connectLater() {
    timer = setTimeout(connect, Math.min(MAX_BACKOFF_MS, 1000 * 2 ** attempts))
    attempts += 1
  }

  connect()
  return {
    /** Is lost while the line is down: `onOpen` says it anew. */
    send,
    connected: () => socket?.readyState === 1,
    close() {
      closed = true
      clearTimeout(timer)
      clearInterval(pings)
      socket?.close()
    },
  }
}

function parse(data: unknown): Frame | null {
  try {
    const frame = JSON.parse(String(data))
    return typeof frame?.type === 'string' ? frame : null
  } catch {
    return null
  }
}
