import type { WebSocket } from 'ws'

const ASK_MS = 30_000

/** A device that lost its network says no goodbye: whoever leaves a ping unanswered is gone. */
export function dropWhenSilent(socket: WebSocket) {
  let answered = true
  socket.on('pong', () => {
    answered = true
  })
  const asking = setInterval(() => {
    if (!answered) return socket.terminate()
    answered = false
    socket.ping()
  }, ASK_MS)
  socket.on('close', () => clearInterval(asking))
}
