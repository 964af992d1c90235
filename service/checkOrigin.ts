import type { FastifyInstance } from 'fastify'
import { ServiceError } from './errors'

declare module 'fastify' {
  interface FastifyContextConfig {
    /** Content of users or DApps. Served from another origin, without access to the app's storage. */
    userContent?: boolean
    /** Accepts requests from all sites, like a public API. */
    anyOrigin?: boolean
  }
}

/**
 * The origin check. The app, its APIs and the key pages use `origin`. Users' files and DApps use http://127.0.0.1:PORT.
 * Requests for other host names are refused: somebody could point their own domain to this machine.
 */
export function checkOrigin(app: FastifyInstance, origin: string, port: number) {
  const { host } = new URL(origin)
  // Browsers omit the default port.
  const untrustedHost = new URL(`http://127.0.0.1:${port}`).host

  app.addHook('onRequest', async (request, reply) => {
    const requestedHost = request.headers.host
    if (requestedHost !== host && requestedHost !== untrustedHost) {
      throw new ServiceError(421, '请求被拒绝', 'WRONG_HOST')
    }
    if (request.routeOptions.config?.anyOrigin) return undefined
    const from = request.headers.origin
    const isWrite = request.method !== 'GET' && request.method !== 'HEAD'
    if (from !== undefined && from !== origin && (isWrite || request.headers.upgrade)) {
      throw new ServiceError(403, '请求被拒绝', 'CROSS_ORIGIN')
    }
    const routeHost = request.routeOptions.config?.userContent ? untrustedHost : host
    if (requestedHost !== routeHost) {
      const routeOrigin = routeHost === host ? origin : `http://${routeHost}`
      return reply.redirect(`${routeOrigin}${request.url}`, 307)
    }
    return undefined
  })
}
