import { existsSync } from 'node:fs'
import { join } from 'node:path'
import fastifyStatic from '@fastify/static'
import type { FastifyInstance } from 'fastify'
import { isAppPath } from '../../src/links/linkKinds'
import { ServiceError } from '../errors'

/** Serves the browser build of the app and the key pages. */
export async function pages(app: FastifyInstance, distDir: string) {
  const [web, workers] = [join(distDir, 'web'), join(distDir, 'workers')]

  // File names contain a hash of the content, so browsers can cache them forever.
  const digested = {
    '/_expo/static/': join(web, '_expo', 'static'),
    '/assets/': join(web, 'assets'),
    '/vessik-assets/': join(workers, 'vessik-assets'),
  }
  for (const [prefix, root] of Object.entries(digested)) {
    await app.register(fastifyStatic, {
      prefix,
      root,
      suppressWarning: true,
      decorateReply: false,
      index: false,
      preCompressed: true,
      maxAge: '365d',
      immutable: true,
      setHeaders: (reply) => reply.header('x-content-type-options', 'nosniff'),
    })
  }

  await app.register(fastifyStatic, {
    root: [web, workers],
    suppressWarning: true,
    cacheControl: false,
    setHeaders(reply, path) {
      reply.headers({ 'x-content-type-options': 'nosniff', 'cache-control': 'no-cache' })
      if (!path.endsWith('.html')) return
      // Other sites can't frame the app or the key pages. The app runs only its own scripts, because any script
      // in it could read the keys of this browser. The key pages contain their own policy.
      const scripts = path.startsWith(web) ? "; script-src 'self'" : ''
      reply.header('content-security-policy', `frame-ancestors 'self'${scripts}`)
    },
  })

  app.setNotFoundHandler((request, reply) => {
    const path = request.url.split('?')[0] ?? '/'
    const reads = request.method === 'GET' || request.method === 'HEAD'
    if (reads && isAppPath(path) && existsSync(join(web, 'index.html'))) {
      return reply.sendFile('index.html')
    }
    throw new ServiceError(404, '接口不存在', 'NOT_FOUND')
  })
}
