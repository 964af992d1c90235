/** A message from a service. Its fields are not validated yet. */
export type Frame = { type: string; [field: string]: unknown }

type Handlers = {
  /** Called before each attempt to connect. */
  onTry?(): void
  /** Called when connected. Events from before are missing and have to be loaded. */
  onOpen?(): void
  onFrame(frame: Frame): void
  /** Called when the connection was lost. It reconnects, unless the socket is closed here. */
  onDrop?(code?: number): void
  /**
   * Interval of pings. A phone that changes its network gets no event for the dead connection, so
   * the socket reconnects if it has received nothing since the last ping.
   */
  pingMs?: number
  /** Returns additional fields for each ping. */
  inPing?(): object
  /** The service authenticates after connecting: the backoff resets only after its first message. */
  signsIn?: boolean
}

const MAX_BACKOFF_MS = 30_000

/** A reconnecting web socket: tries again with exponential backoff until it is closed. */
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
      // Messages that arrive after closing may belong to another wallet or account.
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
    // The dead socket could still report its end minutes later, or deliver duplicates.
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
    /** Does nothing while disconnected: `onOpen` has to send it again. */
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
