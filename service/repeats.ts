import { createHash } from 'node:crypto'
import type { FastifyRequest } from 'fastify'
import type { App } from './requests'

const KEPT_MS = 60_000

type Answer = { status: number; type: string; payload: unknown }

/**
 * A browser repeats by itself what it sent over a connection that ended without an answer, although the
 * work may be done. Under the same `Idempotency-Key` the second request gets the answer of the first.
 */
export function answerRepeats(app: App) {
  const answers = new Map<string, Promise<Answer>>()
  const first = new WeakMap<FastifyRequest, (answer: Answer) => void>()

  app.addHook('preHandler', async (request, reply) => {
    const { method, url, body, headers } = request
    const { authorization, 'idempotency-key': id } = headers
    if (!id || !authorization) return undefined
    const said = JSON.stringify([authorization, id, method, url, body])
    const name = createHash('sha256').update(said).digest('base64')
    const known = answers.get(name)
    if (known) {
      const { status, type, payload } = await known
      return reply.code(status).type(type).send(payload)
    }
    answers.set(name, new Promise((resolve) => first.set(request, resolve)))
    setTimeout(() => answers.delete(name), KEPT_MS).unref()
    return undefined
  })

  app.addHook('onSend', async (request, reply, payload) => {
    const type = String(reply.getHeader('content-type') ?? 'application/json')
    first.get(request)?.({ status: reply.statusCode, type, payload })
    return payload
  })
}
