import { setTimeout } from 'node:timers/promises'
import type { Service } from './context'

/** Bytes. Everything but files and keys is smaller. */
const SMALL = 1024 * 1024
const AT_ONCE = 4
const PAUSE_MS = 100

/** A body lies in memory until it is worked off: strangers send no large ones, devices a few at a time. */
export function largeBodies({ app, accounts }: Service) {
  const open = new Map<number, number>()
  app.addHook('onRequest', async (request, reply) => {
    const { 'content-length': length = 0, 'transfer-encoding': endless } = request.headers
    if (!endless && Number(length) <= SMALL) return
    const { sessionId } = accounts.session(request)
    const count = () => open.get(sessionId) ?? 0
    while (count() >= AT_ONCE && !reply.raw.destroyed) await setTimeout(PAUSE_MS)
    open.set(sessionId, count() + 1)
    const end = () => (count() > 1 ? open.set(sessionId, count() - 1) : open.delete(sessionId))
    if (reply.raw.destroyed) end()
    else reply.raw.once('close', end)
  })
}
