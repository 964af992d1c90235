import websocket from '@fastify/websocket'
import type { WebSocket } from 'ws'
import { z } from 'zod'
import type { Service } from './context'
import { maybe, number, text } from './fields'
import { type App, readFrame } from './requests'

/** Unsent bytes of a socket: far more than a working connection needs. */
const MAX_BUFFERED_BYTES = 8 * 1024 * 1024
/** Unsent bytes of all sockets. Above this limit, clients that are clearly behind are disconnected. */
const MAX_TOTAL_BUFFERED_BYTES = 128 * 1024 * 1024
const SLOW_CLIENT_BYTES = 256 * 1024
const MAX_FRAME_BYTES = 1024 * 1024
const PING_INTERVAL_MS = 30_000
/** More than any device sends in that time. */
const MAX_FRAMES_PER_PING = 2000
const MAX_BYTES_PER_PING = 4 * 1024 * 1024
/** Offline devices don't respond when the service closes their socket. */
const CLOSE_TIMEOUT_MS = 300

const AUTH_TIMEOUT_MS = 10_000
const SIGNED_OUT = 4401
/**
 * Allows several browser tabs, and lost connections of a phone that haven't timed out yet. Sending to
 * thousands of sockets would delay everybody else.
 */
const MAX_SOCKETS_PER_SESSION = 30

/**
 * Adds web sockets, with the same limits for all. Must come before all hooks that refuse requests, because
 * only accepted sockets are closed after a refusal.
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

/** An error while handling a frame or a closed socket only ends this socket. */
function closeOnError(socket: WebSocket) {
  const emit = socket.emit.bind(socket) as (...event: unknown[]) => boolean
  socket.emit = (...event: unknown[]) => {
    try {
      return emit(...event)
    } catch (error) {
      console.error('Closed a socket after an error', error)
      socket.terminate()
      return true
    }
  }
}

/** Unsent data stays in memory, so a client that never reads would fill it. */
function dropSlowClient(socket: WebSocket, clients: Iterable<WebSocket>) {
  const send = socket.send.bind(socket) as (...values: unknown[]) => void
  const isOverTotal = () => {
    let unsentBytes = 0
    for (const { bufferedAmount } of clients) unsentBytes += bufferedAmount
    return unsentBytes > MAX_TOTAL_BUFFERED_BYTES
  }
  socket.send = (frame: string, ...values: unknown[]) => {
    const unsentBytes = socket.bufferedAmount
    const isBehind = unsentBytes + frame.length > SLOW_CLIENT_BYTES
    if (unsentBytes > MAX_BUFFERED_BYTES || (isBehind && isOverTotal())) socket.terminate()
    else send(frame, ...values)
  }
}

/**
 * The heartbeat: closes dead connections of clients that don't respond to a ping, because devices without a network cannot say that they
 * leave. Also disconnects clients that send too much.
 */
function closeWhenDead(socket: WebSocket) {
  let isAlive = true
  let frames = 0
  let bytes = 0
  socket.on('pong', () => {
    isAlive = true
  })
  socket.on('message', (text: Buffer) => {
    frames++
    bytes += text.length
    if (frames > MAX_FRAMES_PER_PING || bytes > MAX_BYTES_PER_PING) socket.terminate()
  })
  const pingTimer = setInterval(() => {
    if (!isAlive) return socket.terminate()
    isAlive = false
    frames = 0
    bytes = 0
    socket.ping()
  }, PING_INTERVAL_MS)
  socket.on('close', () => clearInterval(pingTimer))
}

/** A signed-in connection of a device. */
export type Device = {
  userId: number
  sessionId: number
  /** Whether the session is still valid. */
  isSignedIn(): boolean
  /** Does nothing after the user has signed out. */
  send(text: string): void
  end(): void
}

const controlFrame = z.discriminatedUnion('type', [
  z.object({ type: z.literal('ping'), t: maybe(number) }),
  z.object({ type: z.literal('auth'), token: text() }),
])

/**
 * Accepts web sockets of devices, which sign in with their first frame. Calls `onFrame` for each later
 * frame that matches `frames`. Returns all signed-in devices.
 */
export function acceptDevices<Frames extends z.ZodType>(
  { app, accounts }: Service,
  path: string,
  frames: Frames,
  onFrame: (device: Device, frame: z.output<Frames>) => void,
): ReadonlySet<Device> {
  const connected = new Set<Device>()

  app.get(path, { websocket: true }, (socket) => {
    let device: Device | undefined
    const cleanUp = () => {
      clearTimeout(authTimeout)
      if (device) connected.delete(device)
    }
    const refuse = () => {
      cleanUp()
      socket.close(SIGNED_OUT)
    }
    const authTimeout = setTimeout(refuse, AUTH_TIMEOUT_MS)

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
      cleanUp()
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
          cleanUp()
          socket.terminate()
        },
      }
      connected.add(device)
      socket.send(JSON.stringify({ type: 'ready', userId }))
    }

    socket.on('close', cleanUp)
    socket.on('message', (text) => {
      const frame = readFrame(z.unknown(), text)
      const { data: control } = controlFrame.safeParse(frame)
      if (control?.type === 'auth') return signIn(control.token)
      if (control) {
        return socket.send(JSON.stringify({ type: 'pong', t: control.t, serverTs: Date.now() }))
      }
      const { success, data } = frames.safeParse(frame)
      if (success && device?.isSignedIn()) onFrame(device, data)
    })
  })
  return connected
}
