import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify'
import { z } from 'zod'
import { wait } from '../../src/platform/durations'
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

const MESSAGE = '服务暂时繁忙,请稍后重试'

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

  /** Whether the connection still stands afterwards. */
  async function strike(request: FastifyRequest, reply: FastifyReply, { delayMs, drop }: Fault) {
    if (delayMs) await wait(delayMs)
    if (!drop) return true
    reply.hijack()
    request.raw.socket.destroy()
    return false
  }

  app.addHook('onRequest', async (request, reply) => {
    const fault = take(request)
    if (fault?.after) struck.set(request, fault)
    else if (fault && (await strike(request, reply, fault)) && fault.status) {
      throw new ServiceError(fault.status, MESSAGE, 'FAULT')
    }
  })

  app.addHook('onSend', async (request, reply, payload) => {
    const fault = struck.get(request)
    struck.delete(request)
    if (!fault || !(await strike(request, reply, fault)) || !fault.status) return payload
    reply.code(fault.status).type('application/json; charset=utf-8')
    reply.removeHeader('content-length')
    return JSON.stringify({ message: MESSAGE, code: 'FAULT' })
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
