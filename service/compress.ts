import { Readable } from 'node:stream'
import { buffer } from 'node:stream/consumers'
import { promisify } from 'node:util'
import { gunzip, gzipSync } from 'node:zlib'
import { ServiceError } from './errors'
import type { App } from './requests'

const unpack = promisify(gunzip)

/** Shorter responses fit into one packet without compression. */
const MIN_COMPRESSED_LENGTH = 1400
/**
 * Bytes. A client that sends longer requests uncompressed has a fast connection, where compression only
 * takes time.
 */
const LONG_REQUEST_BYTES = 10_000
/** Bytes, before and after decompression: a small gzip file could expand to gigabytes. */
const MAX_BODY_BYTES = 1024 * 1024

const tooLarge = () => new ServiceError(413, '文件太大', 'TOO_LARGE')

/**
 * Accepts compressed requests and compresses responses. Must be added after all hooks that read or change
 * responses.
 */
export function compress(app: App) {
  app.addHook('preParsing', async ({ headers }, _reply, body) => {
    if (headers['content-encoding'] !== 'gzip') return body
    if (!(Number(headers['content-length']) <= MAX_BODY_BYTES)) throw tooLarge()
    const compressed = await buffer(body)
    const uncompressed = await unpack(compressed, { maxOutputLength: MAX_BODY_BYTES }).catch(
      (error) => {
        if (error.code === 'ERR_BUFFER_TOO_LARGE') throw tooLarge()
        throw new ServiceError(400, '请求参数有误', 'BAD_REQUEST')
      },
    )
    return Object.assign(Readable.from([uncompressed]), {
      receivedEncodedLength: compressed.length,
    })
  })

  app.addHook('onSend', async ({ headers }, reply, payload) => {
    reply.header('accept-encoding', 'gzip') // lets apps compress requests, which not all services support
    if (typeof payload !== 'string' || payload.length < MIN_COMPRESSED_LENGTH) return payload
    if (!headers['accept-encoding']?.includes('gzip')) return payload
    if (!headers['content-encoding'] && Number(headers['content-length']) > LONG_REQUEST_BYTES)
      return payload
    reply.removeHeader('content-length')
    reply.headers({ 'content-encoding': 'gzip', vary: 'accept-encoding' })
    // At this level, compression is faster than serializing the JSON or using another thread.
    return gzipSync(payload, { level: 1 })
  })
}
