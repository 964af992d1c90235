import { wait } from '../src/platform/durations'
import type { Service, Session } from './context'

/** Bytes. Only files and keys are larger. */
const MAX_SMALL_BYTES = 1024 * 1024
/**
 * Simultaneous large requests. The lower limit per session leaves capacity for the owner if another
 * session is stolen.
 */
const MAX_CONCURRENT = { user: 4, device: 2 }
const RETRY_MS = 100

/**
 * Limits large requests, because their bodies stay in memory until they are processed. They need a
 * session, and each user can only send a few at a time.
 */
export function largeBodies({ app, accounts }: Service) {
  const open = new Set<Session>()
  const isFull = ({ userId, sessionId }: Session) => {
    const ofUser = [...open].filter((other) => other.userId === userId)
    const ofSession = ofUser.filter((session) => session.sessionId === sessionId)
    return ofUser.length >= MAX_CONCURRENT.user || ofSession.length >= MAX_CONCURRENT.device
  }
  app.addHook('onRequest', async (request, reply) => {
    const { 'content-length': length = 0, 'transfer-encoding': transferEncoding } = request.headers
    if (!transferEncoding && Number(length) <= MAX_SMALL_BYTES) return
    const session = accounts.session(request)
    while (isFull(session) && !reply.raw.destroyed) await wait(RETRY_MS)
    if (reply.raw.destroyed) return
    open.add(session)
    reply.raw.once('close', () => open.delete(session))
  })
}
