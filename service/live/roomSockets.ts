import type { WebSocket } from 'ws'
import { z } from 'zod'
import type { Service } from '../context'
import { id, maybe, text } from '../fields'
import { readFrame } from '../requests'
import { watchOver } from './keepAlive'

const AUTH_WITHIN_MS = 10_000

const sent = z.discriminatedUnion('type', [
  z.object({ type: z.literal('ping'), t: maybe(z.number()) }),
  z.object({ type: z.literal('auth'), token: text() }),
  z.object({ type: z.literal('join_room'), roomId: id }),
  z.object({ type: z.literal('leave_room') }),
])

/** What everybody in a room is told. */
export type Frame = { type: string; [field: string]: unknown }

type Connection = { userId: number; token: string; roomId: number | null }

type Doors = {
  /** Why somebody may not hear a room, as the frame that tells them. */
  refusal(roomId: number, userId: number): Frame | null
  /** Somebody's device hears the room from now on. */
  entered(roomId: number, userId: number): void
}

export type RoomSockets = ReturnType<typeof roomSockets>

/** The sockets of everybody who is in a room. Whoever signs out hears nothing more. */
export function roomSockets({ app, accounts }: Service, doors: Doors) {
  const connected = new Map<WebSocket, Connection>()

  const userOf = (token: string) =>
    accounts.session({ headers: { authorization: `Bearer ${token}` } }).userId

  app.get('/api/live/ws', { websocket: true }, (socket) => {
    const impatience = setTimeout(() => socket.close(4401), AUTH_WITHIN_MS)
    const send = (frame: Frame) => socket.send(JSON.stringify(frame))
    watchOver(socket)
    socket.on('error', () => socket.terminate())
    socket.on('close', () => {
      clearTimeout(impatience)
      connected.delete(socket)
    })
    socket.on('message', (text) => {
      const frame = readFrame(sent, text)
      if (!frame) return
      if (frame.type === 'ping') return send({ type: 'pong', t: frame.t, serverTs: Date.now() })
      if (frame.type === 'auth') {
        clearTimeout(impatience)
        try {
          const { token } = frame
          const userId = userOf(token)
          connected.set(socket, { userId, token, roomId: null })
          return send({ type: 'ready', userId })
        } catch {
          return socket.close(4401)
        }
      }
      const connection = connected.get(socket)
      if (!connection) return
      if (frame.type === 'leave_room') connection.roomId = null
      if (frame.type !== 'join_room') return
      const { roomId } = frame
      const refusal = doors.refusal(roomId, connection.userId)
      if (refusal) return send(refusal)
      connection.roomId = roomId
      doors.entered(roomId, connection.userId)
    })
  })

  const inRoom = (roomId: number) =>
    [...connected].filter(([, connection]) => connection.roomId === roomId)

  function isSignedIn(socket: WebSocket, { token }: Connection): boolean {
    try {
      userOf(token)
      return true
    } catch {
      connected.delete(socket)
      socket.close(4401)
      return false
    }
  }

  return {
    /** Tells everybody in a room, or only one of them. */
    push(roomId: number, frame: Frame, onlyTo?: number) {
      const text = JSON.stringify(frame)
      for (const [socket, connection] of inRoom(roomId)) {
        if (onlyTo !== undefined && connection.userId !== onlyTo) continue
        if (isSignedIn(socket, connection)) socket.send(text)
      }
    },
    /** Whether a device of somebody hears the room. */
    hears(roomId: number, userId: number) {
      for (const [socket, connection] of connected) {
        const isTheirs = connection.roomId === roomId && connection.userId === userId
        if (isTheirs && isSignedIn(socket, connection)) return true
      }
      return false
    },
    /** Nobody, or one user no longer, hears the room. */
    release(roomId: number, userId?: number) {
      for (const [, connection] of inRoom(roomId)) {
        if (userId === undefined || connection.userId === userId) connection.roomId = null
      }
    },
  }
}
