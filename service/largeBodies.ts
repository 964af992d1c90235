import { wait } from '../src/platform/durations'
import type { Service, Session } from './context'

/** Bytes. Everything but files and keys is smaller. */
const SMALL = 1024 * 1024
/** Of one user, and of each device: a stolen session leaves room for its owner's keys. */
const AT_ONCE = { user: 4, device: 2 }
const PAUSE_MS = 100

/** A body lies in memory until it is worked off: strangers send no large ones, users a few at a time. */
export function largeBodies({ app, accounts }: Service) {
  const open = new Set<Session>()
  const isFull = ({ userId, sessionId }: Session) => {
    const own = [...open].filter((one) => one.userId === userId)
    const here = own.filter((one) => one.sessionId === sessionId)
    return own.length >= AT_ONCE.user || here.length >= AT_ONCE.device
  }
  app.addHook('onRequest', async (request, reply) => {
    const { 'content-length': length = 0, 'transfer-encoding': endless } = request.headers
    if (!endless && Number(length) <= SMALL) return
    const session = accounts.session(request)
    while (isFull(session) && !reply.raw.destroyed) await wait(PAUSE_MS)
    if (reply.raw.destroyed) return
    open.add(session)
    reply.raw.once('close', () => open.delete(session))
  })
}
