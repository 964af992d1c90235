import { createHash } from 'node:crypto'
import { Readable } from 'node:stream'
import type { FastifyRequest } from 'fastify'
import type { App } from './requests'

const KEPT_MS = 60_000
/** Characters. Anybody can send requests with a key; more than that within a minute are no repetitions. */
const MAX_KEPT = 16 * 1024 * 1024
/** What an answer takes beside its text. */
const OVERHEAD = 1000

type Answer = { status: number; type: string; payload: unknown }
/** An answer that is still being worked on has no size, and stays. */
type Kept = { answer: Promise<Answer>; size: number }

/**
 * A browser repeats by itself what it sent over a connection that ended without an answer, although the
 * work may be done. Under the same `Idempotency-Key` the second request gets the answer of the first.
 * Refusals are not kept: nothing was done, and the next try may meet another state.
 */
export function replayResponses(app: App) {
  const answers = new Map<string, Kept>()
  const first = new WeakMap<FastifyRequest, (answer: Answer) => void>()
  let total = 0

  function forget(name: string, kept: Kept) {
    if (answers.get(name) !== kept) return
    total -= kept.size
    answers.delete(name)
  }

  function keep(name: string, kept: Kept, size: number) {
    kept.size = size
    total += size
    setTimeout(forget, KEPT_MS, name, kept).unref()
    for (const [name, old] of answers) {
      if (total <= MAX_KEPT) return
      if (old.size) forget(name, old)
    }
  }

  app.addHook('preHandler', async (request, reply) => {
    const { method, url, headers, body } = request
    const { authorization, 'idempotency-key': id } = headers
    // What goes to the disk as it comes was not read yet, and may come twice.
    if (!id || method === 'GET' || body instanceof Readable) return undefined
    const name = createHash('sha256')
      .update(JSON.stringify([authorization, id, method, url]))
      .update(bytesOf(body))
      .digest('base64')
    const known = answers.get(name)
    if (known) {
      const { status, type, payload } = await known.answer
      return reply.code(status).type(type).send(payload)
    }
    const answer = new Promise<Answer>((resolve) => first.set(request, resolve))
    const kept = { answer, size: 0 }
    answers.set(name, kept)
    answer.then(({ status, payload }) => {
      if (status >= 400) forget(name, kept)
      else keep(name, kept, String(payload).length + OVERHEAD)
    })
    return undefined
  })

  app.addHook('onSend', async (request, reply, payload) => {
    const type = String(reply.getHeader('content-type') ?? 'application/json')
    first.get(request)?.({ status: reply.statusCode, type, payload })
    return payload
  })
}

/** A file as it is: written out as JSON it would stop the service for seconds. */
const bytesOf = (body: unknown) => (Buffer.isBuffer(body) ? body : (JSON.stringify(body) ?? ''))
