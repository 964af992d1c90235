import { exchangeHost } from '../../platform/settings'
import { type PerpFill, type PerpMark, readList, type Sent, toMark, toStreamFill } from './records'

export const OSDEX_WS = `${exchangeHost.replace(/^http/, 'ws')}/v1/stream`

type OsdexStreamStatus = 'connecting' | 'open' | 'closed'

export type OsdexStreamListeners = {
  onStatus?: (status: OsdexStreamStatus) => void
  onMarks?: (marks: PerpMark[]) => void
  /** Of the token's user. */
  onFill?: (fill: PerpFill) => void
}

export type OsdexStream = { close(): void; connected(): boolean }

/** Pushes news of the exchange, and reconnects by itself until it is closed. */
export function openOsdexWs(
  token: string | null,
  { onStatus, onMarks, onFill }: OsdexStreamListeners = {},
): OsdexStream {
  let socket: WebSocket | null = null
  let isClosed = false
  let attempts = 0
  let timer: ReturnType<typeof setTimeout> | undefined

  function connect() {
    onStatus?.('connecting')
    try {
      const opened = new WebSocket(OSDEX_WS)
      socket = opened
      opened.onopen = () => {
        attempts = 0
        onStatus?.('open')
        if (!token) return
        try {
          opened.send(JSON.stringify({ type: 'auth', token }))
        } catch {
          // It closed again; the next opening sends it.
        }
      }
      opened.onmessage = ({ data }) => receive(data)
      opened.onclose = () => {
        onStatus?.('closed')
        reconnectLater()
      }
    } catch {
      reconnectLater()
    }
  }

  function reconnectLater() {
    if (isClosed) return
    timer = setTimeout(connect, Math.min(30_000, 1000 * 2 ** attempts))
    attempts += 1
  }

  function receive(frame: unknown) {
    if (isClosed) return
    const { type, data } = parseFrame(frame)
    if (type === 'marks' && Array.isArray(data)) onMarks?.(readList(data, toMark))
    if (type === 'fill' && data) onFill?.(toStreamFill(data as Sent))
  }

  connect()
  return {
    close() {
      isClosed = true
      clearTimeout(timer)
      try {
        socket?.close()
      } catch {
        // It never opened.
      }
      socket = null
    },
    connected: () => socket?.readyState === 1,
  }
}

function parseFrame(frame: unknown): { type?: unknown; data?: unknown } {
  try {
    return JSON.parse(String(frame)) ?? {}
  } catch {
    return {}
  }
}
