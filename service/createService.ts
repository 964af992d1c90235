/*
 * Assembles the HTTP service from its parts and returns it without listening. One Fastify app, one
 * database and a shared `service` object are created first, then each part registers its routes
 * and, in many cases, returns an interface that is stored on that object for the others. The order
 * of the calls therefore matters: a part can use another's member during its own setup only if
 * that was assigned earlier. Errors thrown in handlers end up in a single error handler, and
 * closing the app closes the database last.
 */
import fastify from 'fastify'
import { accounts } from './account/accounts'
import { warnOfMisuse } from './account/misuse'
import { money } from './account/money'
import { chains } from './chains/chains'
import { chat } from './chat/chat'
import { checkOrigin } from './checkOrigin'
import { compress } from './compress'
import type { Service } from './context'
import { dapps } from './dapp/dapps'
import { openDatabase } from './db'
import { dev } from './dev/dev'
import { devSettings } from './dev/settings'
import { ServiceError } from './errors'
import { idempotency } from './idempotency'
import { keys } from './keys/keys'
import { largeBodies } from './largeBodies'
import { limits } from './limits'
import { live } from './live/live'
import { appProofs } from './pages/appProofs'
import { pages } from './pages/pages'
import { site } from './pages/site'
import { payouts } from './payouts/payouts'
import { hongbao } from './redpacket/campaign/hongbao'
import { packets } from './redpacket/packets/packets'
import { rewards } from './redpacket/rewards/rewards'
import { replayResponses } from './replayResponses'
import { type App, validateRequests } from './requests'
import { dropSlowClients } from './slowClients'
import { people } from './social/people'
import { radar } from './social/smart/radar'
import { social } from './social/social'
import { acceptSockets } from './sockets'
import { exchange } from './trade/exchange/exchange'
import { swap } from './trade/swap/swap'
import { uploads } from './uploads/uploads'
import { consumer } from './wallet/consumer'
import { notices } from './wallet/notices'

export type Settings = {
  port: number
  dataDir: string
  distDir: string
  /** The public address, if the service runs behind a proxy. */
  publicOrigin?: string
}

/** Creates the service without listening on its port. */
export async function createService({ port, dataDir, distDir, publicOrigin }: Settings) {
  const app: App = fastify({
    bodyLimit: 16 * 1024 * 1024,
    requestTimeout: 15 * 60_000, // slow requests occupy memory
    forceCloseConnections: true,
    pluginTimeout: 0, // On a busy machine, starting takes longer than the default of 10 seconds.
    // For invalid URLs, Fastify runs no hooks, not even the one that closes refused sockets.
    frameworkErrors: (_error, { raw: { headers, socket } }, { raw: response }) => {
      // The socket is destroyed only once the response has been handed over, otherwise the client
      // could lose the 400.
      if (headers.upgrade) response.once('finish', () => socket.destroy())
      response.writeHead(400).end()
    },
  })
  await acceptSockets(app)
  const db = openDatabase(dataDir)
  const origin = publicOrigin ?? `http://localhost:${port}`
  // Parts keep a reference to this one object, so members assigned later become visible to them
  // too. The cast below hides from the compiler that a member is still undefined until its line
  // has run.
  const shared: Partial<Service> = { app, db, dataDir, origin }
  const service = shared as Service // each part adds its own member below

  // Runs after all other onClose hooks, which may still use the database.
  app.addHook('onClose', async () => {
    // The chains are closed and awaited while the database is still open.
    await service.chains.close()
    db.close()
  })

  app.setErrorHandler<Error & { statusCode?: number }>((error, request, reply) => {
    if (error instanceof ServiceError) {
      const { status, message, code, errKey, details } = error
      // The details are spread first so that they can't replace `message`, `code` or `errKey`.
      return reply.code(status).send({ ...details, message, code, errKey })
    }
    // An error without a status code counts as 500, so an unexpected exception is logged below and
    // its text isn't sent to the client.
    const { statusCode: status = 500 } = error
    if (status === 413) return reply.code(413).send({ message: '文件太大', code: 'TOO_LARGE' })
    if (status < 500) {
      return reply.code(status).send({ message: '请求参数有误', code: 'BAD_REQUEST' })
    }
    // The query is cut off before logging, since it can hold personal values: `/a?url=x` is logged
    // as `/a`.
    console.error(`${request.method} ${request.url.split('?')[0]}`, error)
    return reply.code(500).send({ message: '服务暂时繁忙,请稍后重试', code: 'INTERNAL' })
  })

  validateRequests(app)
  checkOrigin(app, origin, port)
  // Devices must not cache personal responses: the content could be deleted, or the user could sign out.
  app.addHook('onRequest', async ({ headers }, reply) => {
    // This is set before the handler runs, so a route that sets its own `cache-control` replaces
    // it.
    if (headers.authorization) reply.header('cache-control', 'no-store')
  })
  replayResponses(app)
  service.isWithinLimit = limits(service)
  app.get('/health', () => ({ ok: true }))

  // The settings and notifications aren't members of `service`; parts that need them get them as
  // arguments, so both must exist before the first of those calls.
  const settings = devSettings(db)
  const notifications = notices(db)
  // These endpoints reveal sign-in codes.
  if (!publicOrigin) dev(service, settings, notifications)
  service.accounts = accounts(service, settings, notifications)
  service.once = idempotency(service)
  service.money = money(service)
  largeBodies(service)
  warnOfMisuse(service, notifications)
  service.wallets = keys(service, notifications)
  service.chains = chains(service)
  service.payouts = payouts(service)
  service.uploads = uploads(service)
  service.people = people(service, notifications)
  service.chat = chat(service, notifications)
  consumer(service, settings, notifications)
  swap(service)
  service.exchange = exchange(service)
  dapps(service)
  rewards(service)
  hongbao(service)
  service.packets = packets(service)
  service.rooms = live(service, notifications)
  // The inner call runs first: `social` registers its part, and its result is handed to `radar`.
  radar(service, notifications, social(service, notifications))
  site(service, settings)
  appProofs(app)
  await pages(app, distDir)
  compress(app)
  dropSlowClients(app)
  return service
}
