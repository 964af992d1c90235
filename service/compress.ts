import { promisify } from 'node:util'
import { gzip } from 'node:zlib'
import type { App } from './requests'

const compressed = promisify(gzip)

/** Shorter answers fit into one packet as they are. */
const SHORTEST = 1400

/** Sends what is written as text in its small form. Comes after everybody who reads or changes answers. */
export function compressAnswers(app: App) {
  app.addHook('onSend', async ({ headers }, reply, answer) => {
    if (typeof answer !== 'string' || answer.length < SHORTEST) return answer
    if (!headers['accept-encoding']?.includes('gzip')) return answer
    reply.removeHeader('content-length')
    reply.headers({ 'content-encoding': 'gzip', vary: 'accept-encoding' })
    return compressed(answer)
  })
}
