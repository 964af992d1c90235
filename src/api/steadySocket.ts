/** What a service pushes. Nothing in it is checked yet. */
export type Frame = { type: string; [field: string]: unknown }

type Handlers = {
  /** The line is there: whatever happened before was not told over it. */
  onOpen?(): void
  onFrame(frame: Frame): void
  /** It dropped, and comes back by itself. */
  onDrop?(code: number): void
}

const LONGEST_WAIT_MS = 30_000

/** A web socket that connects again after every drop, later each time, until it is closed. */
export function steadySocket(address: string, { onOpen, onFrame, onDrop }: Handlers) {
  let socket: WebSocket | undefined
  let closed = false
  let attempts = 0
  let timer: ReturnType<typeof setTimeout> | undefined

  function connect() {
    try {
      socket = new WebSocket(address)
    } catch {
      return connectLater()
    }
    socket.onopen = () => {
      attempts = 0
      if (!closed) onOpen?.()
    }
    socket.onmessage = ({ data }) => {
      // What was on its way when the socket closed may belong to another wallet or account.
      const frame = closed ? null : parse(data)
      if (frame) onFrame(frame)
    }
    socket.onclose = (event) => {
      if (closed) return
      onDrop?.(event?.code)
      connectLater()
    }
  }

  function connectLater() {
    timer = setTimeout(connect, Math.min(LONGEST_WAIT_MS, 1000 * 2 ** attempts))
    attempts += 1
  }

  connect()
  return {
    /** Is lost while the line is down: `onOpen` says it anew. */
    send(frame: object) {
      if (socket?.readyState === 1) socket.send(JSON.stringify(frame))
    },
    connected: () => socket?.readyState === 1,
    close() {
      closed = true
      clearTimeout(timer)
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
