import type { FastifyInstance } from 'fastify'
import { ServiceError } from './errors'

declare module 'fastify' {
  interface FastifyContextConfig {
    /** Content that others wrote. It is served from an origin without access to the app's storage. */
    strangers?: boolean
    /** Serves every site alike, as a public service would. */
    everybody?: boolean
  }
}

/**
 * The app, its APIs and the key pages live on `origin`, users' files and DApps on http://127.0.0.1:PORT.
 * Any other host name belongs to a domain that somebody else points to this machine.
 */
export function checkOrigin(app: FastifyInstance, origin: string, port: number) {
  const { host } = new URL(origin)
  // Browsers leave out the default port.
  const strangersHost = new URL(`http://127.0.0.1:${port}`).host

  app.addHook('onRequest', async (request, reply) => {
    const asked = request.headers.host
    if (asked !== host && asked !== strangersHost) {
      throw new ServiceError(421, '请求被拒绝', 'WRONG_HOST')
    }
    if (request.routeOptions.config?.everybody) return undefined
    const from = request.headers.origin
    const writes = request.method !== 'GET' && request.method !== 'HEAD'
    if (from !== undefined && from !== origin && (writes || request.headers.upgrade)) {
      throw new ServiceError(403, '请求被拒绝', 'CROSS_ORIGIN')
    }
    const home = request.routeOptions.config?.strangers ? strangersHost : host
    if (asked !== home) {
      const homeOrigin = home === host ? origin : `http://${home}`
      return reply.redirect(`${homeOrigin}${request.url}`, 307)
    }
    return undefined
  })
}
