import { createHash } from 'node:crypto'
import { Readable } from 'node:stream'
import type { FastifyRequest } from 'fastify'
import type { App } from './requests'

const RETENTION_MS = 60_000
/** Characters. Limits the memory, because anybody can send requests with a key. */
const MAX_STORED_CHARACTERS = 16 * 1024 * 1024
/** Memory of a response in addition to its text. */
const OVERHEAD = 1000

type Answer = { status: number; type: string; payload: unknown }
/** The size of a pending response is 0, and it is never removed. */
type Entry = { answer: Promise<Answer>; size: number }

/**
 * Replayed responses: if a connection ends without a response, browsers repeat the request, although the service may have
 * processed it. A second request with the same `Idempotency-Key` gets the first response. Errors are not
 * stored, because a retry may succeed.
 */
export function replayResponses(app: App) {
  const responses = new Map<string, Entry>()
  const pending = new WeakMap<FastifyRequest, (answer: Answer) => void>()
  let total = 0

  function remove(name: string, entry: Entry) {
    if (responses.get(name) !== entry) return
    total -= entry.size
    responses.delete(name)
  }

  function store(name: string, entry: Entry, size: number) {
    entry.size = size
    total += size
    setTimeout(remove, RETENTION_MS, name, entry).unref()
    for (const [name, old] of responses) {
      if (total <= MAX_STORED_CHARACTERS) return
      if (old.size) remove(name, old)
    }
  }

  app.addHook('preHandler', async (request, reply) => {
    const { method, url, headers, body } = request
    const { authorization, 'idempotency-key': id } = headers
    // Uploads are streamed to disk, so their content isn't available here. They may run twice.
    if (!id || method === 'GET' || body instanceof Readable) return undefined
    const name = createHash('sha256')
      .update(JSON.stringify([authorization, id, method, url]))
      .update(bytesOf(body))
      .digest('base64')
    const stored = responses.get(name)
    if (stored) {
      const { status, type, payload } = await stored.answer
      return reply.code(status).type(type).send(payload)
    }
    const answer = new Promise<Answer>((resolve) => pending.set(request, resolve))
    const entry = { answer, size: 0 }
    responses.set(name, entry)
    answer.then(({ status, payload }) => {
      if (status >= 400) remove(name, entry)
      else store(name, entry, String(payload).length + OVERHEAD)
    })
    return undefined
  })

  app.addHook('onSend', async (request, reply, payload) => {
    const type = String(reply.getHeader('content-type') ?? 'application/json')
    pending.get(request)?.({ status: reply.statusCode, type, payload })
    return payload
  })
}

/** Files are not serialized as JSON, which would block the service for seconds. */
const bytesOf = (body: unknown) => (Buffer.isBuffer(body) ? body : (JSON.stringify(body) ?? ''))
