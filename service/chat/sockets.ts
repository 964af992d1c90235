import type { WebSocket } from 'ws'
import { z } from 'zod'
import type { Chat, Service } from '../context'
import { text } from '../fields'
import { readFrame } from '../requests'

const AUTH_WITHIN_MS = 10_000

const sent = z.discriminatedUnion('type', [
  z.object({ type: z.literal('ping') }),
  z.object({ type: z.literal('auth'), token: text() }),
])

/** The sockets of everybody who is connected. Whoever signs out hears nothing more. */
export function sockets({ app, accounts }: Service): Pick<Chat, 'push'> {
  const connected = new Map<WebSocket, { userId: number; token: string }>()

  const userOf = (token: string) =>
    accounts.session({ headers: { authorization: `Bearer ${token}` } }).userId

  app.get('/api/im/ws', { websocket: true }, (socket) => {
    const impatience = setTimeout(() => socket.close(4401), AUTH_WITHIN_MS)
    socket.on('close', () => {
      clearTimeout(impatience)
      connected.delete(socket)
    })
    socket.on('message', (text) => {
      const frame = readFrame(sent, text)
      if (frame?.type === 'ping') socket.send('{"type":"pong"}')
      if (frame?.type !== 'auth') return
      clearTimeout(impatience)
      try {
        const { token } = frame
        const userId = userOf(token)
        connected.set(socket, { userId, token })
        socket.send(JSON.stringify({ type: 'ready', userId }))
      } catch {
        socket.close(4401)
      }
    })
  })

  return {
    push(userIds, frame) {
      const wanted = new Set(userIds)
      const text = JSON.stringify(frame)
      for (const [socket, { userId, token }] of connected) {
        if (!wanted.has(userId)) continue
        try {
          userOf(token)
          socket.send(text)
        } catch {
          socket.close(4401)
        }
      }
    },
  }
}
