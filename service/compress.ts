import { Readable } from 'node:stream'
import { buffer } from 'node:stream/consumers'
import { promisify } from 'node:util'
import { gunzip, gzipSync } from 'node:zlib'
import { ServiceError } from './errors'
import type { App } from './requests'

const unpack = promisify(gunzip)

/** Shorter answers fit into one packet as they are. */
const SHORTEST = 1400
/** Bytes. Whoever sends a longer request as it is has a quick line, where packing the answer only takes time. */
const LONG_REQUEST = 10_000
/** Bytes, packed or not: a few packed ones could become gigabytes. */
const MAX_BODY_LENGTH = 1024 * 1024

const tooLarge = () => new ServiceError(413, '文件太大', 'TOO_LARGE')

/** Takes requests in their small form, too, and answers so. Comes after everybody who reads or changes answers. */
export function compress(app: App) {
  app.addHook('preParsing', async ({ headers }, _reply, body) => {
    if (headers['content-encoding'] !== 'gzip') return body
    if (!(Number(headers['content-length']) <= MAX_BODY_LENGTH)) throw tooLarge()
    const packed = await buffer(body)
    const whole = await unpack(packed, { maxOutputLength: MAX_BODY_LENGTH }).catch((error) => {
      if (error.code === 'ERR_BUFFER_TOO_LARGE') throw tooLarge()
      throw new ServiceError(400, '请求参数有误', 'BAD_REQUEST')
    })
    return Object.assign(Readable.from([whole]), { receivedEncodedLength: packed.length })
  })

  app.addHook('onSend', async ({ headers }, reply, answer) => {
    reply.header('accept-encoding', 'gzip') // not every service that these apps talk to takes it
    if (typeof answer !== 'string' || answer.length < SHORTEST) return answer
    if (!headers['accept-encoding']?.includes('gzip')) return answer
    if (!headers['content-encoding'] && Number(headers['content-length']) > LONG_REQUEST)
      return answer
    reply.removeHeader('content-length')
    reply.headers({ 'content-encoding': 'gzip', vary: 'accept-encoding' })
    // At this level it takes less time than to write the JSON, or to ask another thread.
    return gzipSync(answer, { level: 1 })
  })
}
