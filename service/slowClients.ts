import type { ServerResponse } from 'node:http'
import type { App } from './requests'

/** Bytes. Shorter answers fit into what the system keeps for a connection. */
const LONG = 64 * 1024
const MAX_WAITING = 128 * 1024 * 1024

/**
 * Short requests can ask for long answers, which lie in memory until they are taken. When those are too
 * many, the connections that have waited longest end. Comes after everybody who changes answers.
 */
export function dropSlowClients(app: App) {
  const waiting = new Map<ServerResponse, number>()
  let total = 0

  function forget(answer: ServerResponse) {
    total -= waiting.get(answer) ?? 0
    waiting.delete(answer)
  }

  app.addHook('onSend', async (_request, { raw }, answer) => {
    const length = typeof answer === 'string' || Buffer.isBuffer(answer) ? answer.length : 0
    if (length < LONG) return answer
    waiting.set(raw, length)
    total += length
    raw.once('close', () => forget(raw))
    for (const slowest of waiting.keys()) {
      if (total <= MAX_WAITING) break
      forget(slowest)
      slowest.destroy()
    }
    return answer
  })
}
