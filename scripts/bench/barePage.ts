import { resolve } from 'node:path'
import fastifyStatic from '@fastify/static'
import fastify from 'fastify'

/** A tab of the minimal page, which has no other elements to wait for. */
export const BARE_PAGE_TAB = 'tab-assets'

/** Serves the minimal page with the app's libraries, the reference of several benchmarks. */
export async function serveBarePage() {
  const server = fastify()
  await server.register(fastifyStatic, {
    root: resolve(process.env.ZELVIAN_DIST ?? 'dist', 'bare'),
    preCompressed: true,
  })
  const address = await server.listen({ host: '127.0.0.1', port: 0 })
  return { address, close: () => server.close() }
}
