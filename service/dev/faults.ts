import type { FastifyInstance, FastifyRequest } from 'fastify'
import { z } from 'zod'
import { ServiceError } from '../errors'
import { flag, maybe, text, whole } from '../fields'

/**
 * A disturbance for the next matching requests. `path` is compared without the query and may end
 * in `*`. With `after` the work is done and only the answer suffers.
 */
export const fault = {
  method: maybe(text(10)),
  path: text(1000).startsWith('/'),
  status: maybe(z.int().min(100).max(599)),
  delayMs: maybe(whole(600_000)),
  drop: maybe(flag),
  after: maybe(flag),
  times: maybe(whole()),
}
type Fault = z.output<z.ZodObject<typeof fault>>

const sleep = (ms: number) => new Promise((done) => setTimeout(done, ms))

/** Failures on demand, so that journeys can try what the app does about them. */
export function faults(app: FastifyInstance) {
  let planned: (Fault & { times: number })[] = []
  const struck = new WeakMap<FastifyRequest, Fault>()

  function take(request: FastifyRequest): Fault | undefined {
    const path = request.url.split('?')[0] ?? ''
    if (path.startsWith('/dev/')) return undefined
    const fault = planned.find(
      (candidate) =>
        (!candidate.method || candidate.method.toUpperCase() === request.method) &&
        (candidate.path.endsWith('*')
          ? path.startsWith(candidate.path.slice(0, -1))
          : path === candidate.path),
    )
    if (fault) {
      fault.times -= 1
      planned = planned.filter((candidate) => candidate.times > 0)
    }
    return fault
  }

  app.addHook('onRequest', async (request, reply) => {
    const fault = take(request)
    if (!fault) return
    if (fault.after) {
      struck.set(request, fault)
      return
    }
    if (fault.delayMs) await sleep(fault.delayMs)
    if (fault.drop) {
      reply.hijack()
      request.raw.socket.destroy()
    } else if (fault.status) {
      throw new ServiceError(fault.status, '服务暂时繁忙,请稍后重试', 'FAULT')
    }
  })

  app.addHook('onSend', async (request, reply, payload) => {
    const fault = struck.get(request)
    if (!fault) return payload
    struck.delete(request)
    if (fault.delayMs) await sleep(fault.delayMs)
    if (fault.drop) {
      reply.hijack()
      request.raw.socket.destroy()
      return payload
    }
    if (!fault.status) return payload
    reply.code(fault.status).type('application/json; charset=utf-8')
    reply.removeHeader('content-length')
    return JSON.stringify({ message: '服务暂时繁忙,请稍后重试', code: 'FAULT' })
  })

  return {
    plan(fault: Fault) {
      planned.push({ ...fault, times: fault.times || 1 })
    },
    clear() {
      planned = []
    },
  }
}
