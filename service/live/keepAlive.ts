import type { WebSocket } from 'ws'

const ASK_MS = 30_000
/** More than any device has to say in that time. */
const MOST_FRAMES = 2000

/**
 * A device that lost its network says no goodbye: whoever leaves a ping unanswered is gone. Whoever
 * talks without end has to go.
 */
export function watchOver(socket: WebSocket) {
  let answered = true
  let frames = 0
  socket.on('pong', () => {
    answered = true
  })
  socket.on('message', () => {
    frames++
    if (frames > MOST_FRAMES) socket.terminate()
  })
  const asking = setInterval(() => {
    if (!answered) return socket.terminate()
    answered = false
    frames = 0
    socket.ping()
  }, ASK_MS)
  socket.on('close', () => clearInterval(asking))
}
