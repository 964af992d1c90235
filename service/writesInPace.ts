import type { Service } from './context'
import { tooFast } from './errors'
import { pace } from './pace'

type Limit = {
  /** The routes that it is about, together. */
  routes: RegExp
  most: number
  withinMs: number
}

/**
 * Keeps a script from changing things faster than anybody taps: others are told of each change, and
 * their phones look what is new.
 */
export function writesInPace({ app, accounts }: Service, { routes, most, withinMs }: Limit) {
  const isInPace = pace(most, withinMs)
  app.addHook('preHandler', async (request) => {
    if (request.method === 'GET' || !routes.test(request.routeOptions.url ?? '')) return
    if (!isInPace(accounts.session(request).userId)) throw tooFast()
  })
}
