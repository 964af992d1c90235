import type { Service } from '../context'
import { ServiceError } from '../errors'
import { pace as newPace } from '../pace'

const MINUTE = 60_000
/** More than anybody types and taps in a minute. */
const MOST = 100
const WRITES = /^\/api\/(social|radar)\/.*\/(post|signal|report|alerts)\b/

/** Keeps a script from flooding the feed and the inboxes of others. */
export function pace({ app, accounts }: Service) {
  const isInPace = newPace(MOST, MINUTE)

  app.addHook('preHandler', async (request) => {
    if (request.method !== 'POST' || !WRITES.test(request.routeOptions.url ?? '')) return
    const { userId } = accounts.session(request)
    if (!isInPace(userId)) throw new ServiceError(429, '操作太频繁,请稍后再试', 'TOO_FAST')
  })
}
