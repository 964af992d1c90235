import websocket from '@fastify/websocket'
import type { WebSocket } from 'ws'
import { z } from 'zod'
import type { Service } from './context'
import { maybe, number, text } from './fields'
import { type App, readFrame } from './requests'

/** Bytes that may wait: far more than anybody with a connection has to catch up on. */
const MAX_BUFFERED_BYTES = 8 * 1024 * 1024
/** For everybody together. Then those go who are behind by more than a moment. */
const MAX_TOTAL_BUFFERED_BYTES = 128 * 1024 * 1024
const SLOW_CLIENT_BYTES = 256 * 1024
const MAX_FRAME_BYTES = 1024 * 1024
const PING_INTERVAL_MS = 30_000
/** More than any device has to say in that time. */
const MAX_FRAMES_PER_PING = 2000
const MAX_BYTES_PER_PING = 4 * 1024 * 1024
/** A device that is away answers no goodbye when the service stops. */
const CLOSE_TIMEOUT_MS = 300

const AUTH_TIMEOUT_MS = 10_000
const SIGNED_OUT = 4401
/**
 * Windows of one browser, and connections of a phone that nobody knows to be lost yet. Everybody would
 * wait while a script with thousands of them is told of something.
 */
const MAX_SOCKETS_PER_SESSION = 30

/**
 * Lets routes open sockets, and sees to all of them alike. It has to come before whatever refuses
 * requests: only a socket that was seen is closed when it is refused.
 */
export async function acceptSockets(app: App) {
  await app.register(websocket, {
    options: { maxPayload: MAX_FRAME_BYTES },
    preClose(done) {
      const { clients } = app.websocketServer
      for (const socket of clients) socket.close()
      setTimeout(() => {
        for (const socket of clients) socket.terminate()
      }, CLOSE_TIMEOUT_MS)
      app.websocketServer.close()
      done()
    },
  })
  const { clients } = app.websocketServer
  app.websocketServer.on('connection', (socket) => {
    closeOnError(socket)
    dropSlowClient(socket, clients)
    closeWhenDead(socket)
  })
}

/** What cannot be done with a frame, or with the end of a socket, ends this socket and nothing else. */
function closeOnError(socket: WebSocket) {
  const emit = socket.emit.bind(socket) as (...event: unknown[]) => boolean
  socket.emit = (...event: unknown[]) => {
    try {
      return emit(...event)
    } catch (error) {
      console.error('A socket was ended', error)
      socket.terminate()
      return true
    }
  }
}

/** What a device does not take waits in this process: one that never reads would fill it up. */
function dropSlowClient(socket: WebSocket, all: Iterable<WebSocket>) {
  const send = socket.send.bind(socket) as (...values: unknown[]) => void
  const isTooMuch = () => {
    let waiting = 0
    for (const { bufferedAmount } of all) waiting += bufferedAmount
    return waiting > MAX_TOTAL_BUFFERED_BYTES
  }
  socket.send = (frame: string, ...values: unknown[]) => {
    const waiting = socket.bufferedAmount
    const isBehind = waiting + frame.length > SLOW_CLIENT_BYTES
    if (waiting > MAX_BUFFERED_BYTES || (isBehind && isTooMuch())) socket.terminate()
    else send(frame, ...values)
  }
}

/**
 * A device that lost its network says no goodbye: whoever leaves a ping unanswered is gone. Whoever
 * talks without end has to go.
 */
function closeWhenDead(socket: WebSocket) {
  let answered = true
  let frames = 0
  let bytes = 0
  socket.on('pong', () => {
    answered = true
  })
  socket.on('message', (text: Buffer) => {
    frames++
    bytes += text.length
    if (frames > MAX_FRAMES_PER_PING || bytes > MAX_BYTES_PER_PING) socket.terminate()
  })
  const asking = setInterval(() => {
    if (!answered) return socket.terminate()
    answered = false
    frames = 0
    bytes = 0
    socket.ping()
  }, PING_INTERVAL_MS)
  socket.on('close', () => clearInterval(asking))
}

/** One device of somebody, from the moment it signed in. */
export type Device = {
  userId: number
  sessionId: number
  /** Whether its session goes on; a device whose session ended is let go. */
  isSignedIn(): boolean
  /** Whoever signed out hears nothing more. */
  send(text: string): void
  end(): void
}

const greeting = z.discriminatedUnion('type', [
  z.object({ type: z.literal('ping'), t: maybe(number) }),
  z.object({ type: z.literal('auth'), token: text() }),
])

/**
 * Opens sockets at an address, to devices that sign in with their first frame. `hear` gets what they
 * send after that, when it has the form of `frames`. Answers all that are signed in.
 */
export function acceptDevices<Frames extends z.ZodType>(
  { app, accounts }: Service,
  path: string,
  frames: Frames,
  hear: (device: Device, frame: z.output<Frames>) => void,
): ReadonlySet<Device> {
  const connected = new Set<Device>()

  app.get(path, { websocket: true }, (socket) => {
    let device: Device | undefined
    const forget = () => {
      clearTimeout(impatience)
      if (device) connected.delete(device)
    }
    const refuse = () => {
      forget()
      socket.close(SIGNED_OUT)
    }
    const impatience = setTimeout(refuse, AUTH_TIMEOUT_MS)

    function signIn(token: string) {
      const readSession = () => {
        try {
          return accounts.session({ headers: { authorization: `Bearer ${token}` } })
        } catch {
          refuse()
          return null
        }
      }
      const session = readSession()
      if (!session) return
      forget()
      const { userId, sessionId } = session
      const others = [...connected].filter((other) => other.sessionId === sessionId)
      if (others.length >= MAX_SOCKETS_PER_SESSION) others[0]?.end()
      const isSignedIn = () => readSession() !== null
      device = {
        userId,
        sessionId,
        isSignedIn,
        send: (text) => isSignedIn() && socket.send(text),
        end() {
          forget()
          socket.terminate()
        },
      }
      connected.add(device)
      socket.send(JSON.stringify({ type: 'ready', userId }))
    }

    socket.on('close', forget)
    socket.on('message', (text) => {
      const sent = readFrame(z.unknown(), text)
      const { data: first } = greeting.safeParse(sent)
      if (first?.type === 'auth') return signIn(first.token)
      if (first) {
        return socket.send(JSON.stringify({ type: 'pong', t: first.t, serverTs: Date.now() }))
      }
      const { success, data } = frames.safeParse(sent)
      if (success && device?.isSignedIn()) hear(device, data)
    })
  })
  return connected
}
