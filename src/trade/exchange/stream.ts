/*
 * Turns frames from the exchange's WebSocket into mark prices and fills for the caller's
 * listeners. The connection and its retries belong to reconnectingSocket; the code here sends the
 * token when a connection opens, converts the two known frame types and ignores the others.
 */
import { reconnectingSocket } from '../../api/reconnectingSocket'
import { exchangeHost } from '../../platform/settings'
import {
  type PerpFill,
  type PerpMark,
  type RawRecord,
  readList,
  toMark,
  toStreamFill,
} from './records'

/**
 * Replaces only the leading "http", so https becomes wss and http becomes ws.
 */
export const OSDEX_WS = `${exchangeHost.replace(/^http/, 'ws')}/v1/stream`

type OsdexStreamStatus = 'connecting' | 'open' | 'closed'

type OsdexStreamListeners = {
  onStatus?: (status: OsdexStreamStatus) => void
  onMarks?: (marks: PerpMark[]) => void
  /** Fills of the user who owns the token. */
  onFill?: (fill: PerpFill) => void
}

/** Subscribes to the exchange's updates, and reconnects until it is closed. */
export function openOsdexWs(
  token: string | null,
  { onStatus, onMarks, onFill }: OsdexStreamListeners = {},
) {
  const { connected, close, send } = reconnectingSocket(OSDEX_WS, {
    onTry: () => onStatus?.('connecting'),
    onOpen() {
      onStatus?.('open')
      // Sent on opening rather than once at the start, so a connection made after a drop
      // authenticates again.
      if (token) send({ type: 'auth', token })
    },
    onFrame({ type, data }) {
      if (type === 'marks' && Array.isArray(data)) onMarks?.(readList(data, toMark))
      if (type === 'fill' && data) onFill?.(toStreamFill(data as RawRecord))
    },
    onDrop: () => onStatus?.('closed'),
  })
  return { connected, close }
}
