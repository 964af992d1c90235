import type { Service } from '../context'
import { ServiceError } from '../errors'

const MINUTE = 60_000
/** More than anybody types and taps in a minute. */
const MOST = 100
const WRITES = /^\/api\/(social|radar)\/.*\/(post|signal|report|alerts)\b/

/** Keeps a script from flooding the feed and the inboxes of others. */
export function pace({ app, accounts }: Service) {
  const recent = new Map<number, number[]>()

  app.addHook('preHandler', async (request) => {
    if (request.method !== 'POST' || !WRITES.test(request.url)) return
    const { userId } = accounts.session(request)
    const now = Date.now()
    const times = (recent.get(userId) ?? []).filter((at) => now - at < MINUTE)
    if (times.length >= MOST) throw new ServiceError(429, '操作太频繁,请稍后再试', 'TOO_FAST')
    recent.set(userId, [...times, now])
  })
}
