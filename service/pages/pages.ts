import { existsSync } from 'node:fs'
import { join } from 'node:path'
import fastifyStatic from '@fastify/static'
import type { FastifyInstance } from 'fastify'
import { isAppPath } from '../../src/links/linkKinds'
import { ServiceError } from '../errors'

/** Built files carry a digest in their name, so a changed file has a new address. */
const HASHED = /[.-][0-9a-f]{32}\.\w+$|\/vessik-assets\//

/** Addresses of the app that are not files: shared links and the development gallery. */
const isAppRoute = (path: string) => isAppPath(path) || /^\/gallery(\/|$)/.test(path)

/** The browser build of the app and the key-worker pages. */
export async function pages(app: FastifyInstance, distDir: string) {
  const web = join(distDir, 'web')

  // Not compressed: over the loopback address unpacking takes longer than sending.
  await app.register(fastifyStatic, {
    root: [web, join(distDir, 'workers')],
    suppressWarning: true,
    cacheControl: false,
    setHeaders(reply, path) {
      reply.header('x-content-type-options', 'nosniff')
      reply.header(
        'cache-control',
        HASHED.test(path) ? 'public, max-age=31536000, immutable' : 'no-cache',
      )
      if (!path.endsWith('.html')) return
      // Nobody else may put the app or a key-worker page into a frame. Whatever script runs in the app
      // reads the keys of this browser, so it runs its own alone; the pages bring a policy of theirs.
      const scripts = path.startsWith(web) ? "; script-src 'self'" : ''
      reply.header('content-security-policy', `frame-ancestors 'self'${scripts}`)
    },
  })

  app.setNotFoundHandler((request, reply) => {
    const path = request.url.split('?')[0] ?? '/'
    const reads = request.method === 'GET' || request.method === 'HEAD'
    if (reads && isAppRoute(path) && existsSync(join(web, 'index.html'))) {
      return reply.sendFile('index.html')
    }
    throw new ServiceError(404, '接口不存在', 'NOT_FOUND')
  })
}
