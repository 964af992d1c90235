import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify'
import { z } from 'zod'
import { wait } from '../../src/platform/durations'
import { ServiceError } from '../errors'
import { flag, maybe, text, whole } from '../fields'

/**
 * A failure for the next matching requests. `path` is compared without the query and may end in `*`.
 * With `hold` they wait until they are released. With `after` the service handles the request first,
 * and only the response is affected.
 */
export const fault = {
  method: maybe(text(10)),
  path: text(1000).startsWith('/'),
  status: maybe(z.int().min(100).max(599)),
  delayMs: maybe(whole(600_000)),
  hold: maybe(flag),
  drop: maybe(flag),
  after: maybe(flag),
  times: maybe(whole()),
}
type Fault = z.output<z.ZodObject<typeof fault>>

const MESSAGE = '服务暂时繁忙,请稍后重试'

/** Fault injection, for the end-to-end tests of the app's error handling. */
export function faults(app: FastifyInstance) {
  let planned: (Fault & { times: number })[] = []
  let held: (() => void)[] = []
  const faultsAfter = new WeakMap<FastifyRequest, Fault>()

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

  /** Returns whether the connection is still open. */
  async function apply(request: FastifyRequest, reply: FastifyReply, fault: Fault) {
    if (fault.delayMs) await wait(fault.delayMs)
    if (fault.hold) await new Promise<void>((resolve) => held.push(resolve))
    if (!fault.drop) return true
    reply.hijack()
    request.raw.socket.destroy()
    return false
  }

  app.addHook('onRequest', async (request, reply) => {
    const fault = take(request)
    if (fault?.after) faultsAfter.set(request, fault)
    else if (fault && (await apply(request, reply, fault)) && fault.status) {
      throw new ServiceError(fault.status, MESSAGE, 'FAULT')
    }
  })

  app.addHook('onSend', async (request, reply, payload) => {
    const fault = faultsAfter.get(request)
    faultsAfter.delete(request)
    if (!fault || !(await apply(request, reply, fault)) || !fault.status) return payload
    reply.code(fault.status).type('application/json; charset=utf-8')
    reply.removeHeader('content-length')
    return JSON.stringify({ message: MESSAGE, code: 'FAULT' })
  })

  /** Also affects faults whose request hasn't arrived yet, which would otherwise wait forever. */
  function release() {
    for (const fault of planned) fault.hold = false
    for (const resume of held) resume()
    held = []
  }

  return {
    plan(fault: Fault) {
      planned.push({ ...fault, times: fault.times || 1 })
    },
    release,
    clear() {
      planned = []
      release()
    },
  }
}
