import type { WebSocketServer } from 'ws'

/** Bytes. Far more than anybody with a connection has to catch up on. */
const MOST_WAITING = 8 * 1024 * 1024

/** What a device does not take waits in this process: one that never reads would fill it up. */
export function dropSlowReaders(server: WebSocketServer) {
  server.on('connection', (socket) => {
    const send = socket.send.bind(socket) as (...values: unknown[]) => void
    socket.send = (...values: unknown[]) => {
      if (socket.bufferedAmount > MOST_WAITING) socket.terminate()
      else send(...values)
    }
  })
}
