import type { ServerResponse } from 'node:http'
import type { App } from './requests'

/** Bytes. Shorter responses fit into the system's send buffer. */
const LONG_RESPONSE_BYTES = 64 * 1024
const MAX_PENDING_BYTES = 128 * 1024 * 1024

/**
 * Backpressure: long responses stay in memory until the client has received them. If they need too much memory, this
 * closes the oldest connections. Must be added after all hooks that change responses.
 */
export function dropSlowClients(app: App) {
  const pending = new Map<ServerResponse, number>()
  let total = 0

  function remove(response: ServerResponse) {
    total -= pending.get(response) ?? 0
    pending.delete(response)
  }

  app.addHook('onSend', async (_request, { raw }, payload) => {
    const length = typeof payload === 'string' || Buffer.isBuffer(payload) ? payload.length : 0
    if (length < LONG_RESPONSE_BYTES) return payload
    pending.set(raw, length)
    total += length
    raw.once('close', () => remove(raw))
    for (const slowest of pending.keys()) {
      if (total <= MAX_PENDING_BYTES) break
      remove(slowest)
      slowest.destroy()
    }
    return payload
  })
}
