import http from 'node:http'
import { type AddressInfo, connect } from 'node:net'
import { Transform } from 'node:stream'
import { wait } from '../../src/platform/durations'

/** Bytes per second, and the latency in each direction. */
const UP = 750_000 / 8
const DOWN = 1_600_000 / 8
const ONE_WAY_MS = 75

/**
 * A proxy between the browser and the service that simulates a slow network. Unlike the browser's
 * own throttling, it also affects workers, and it counts the traffic. Web sockets pass at full
 * speed.
 */
export async function openSlowProxy() {
  const network = {
    address: '',
    isSlow: false,
    /**
     * Traffic since the last `reset`: the bytes of all requests and responses, those of API
     * responses, and the paths of API requests.
     */
    bytes: 0,
    apiBytes: 0,
    requests: [] as string[],
    reset: () => Object.assign(network, { bytes: 0, apiBytes: 0, requests: [] }),
    close: () => {
      proxy.closeAllConnections()
      proxy.close()
    },
  }
  const freeAt = { [UP]: 0, [DOWN]: 0 }

  /**
   * Returns a stream for one direction of a request. All streams in the same direction share the
   * bandwidth.
   */
  const throttle = (perSecond: typeof UP | typeof DOWN, count: (bytes: number) => void) => {
    let lastChunk = Promise.resolve()
    return new Transform({
      transform(chunk: Buffer, _encoding, done) {
        count(chunk.length)
        if (!network.isSlow) return done(null, chunk)
        const now = performance.now()
        const durationMs = (chunk.length / perSecond) * 1000
        const sentAt = Math.max(now, freeAt[perSecond] ?? 0) + durationMs
        freeAt[perSecond] = sentAt
        lastChunk = new Promise((arrived) => {
          setTimeout(() => {
            this.push(chunk)
            arrived()
          }, sentAt - now)
        })
        done()
      },
      flush: (done) => void lastChunk.then(() => done()),
    })
  }

  const delay = () => wait(network.isSlow ? ONE_WAY_MS : 0)

  const proxy = http.createServer(async (request, response) => {
    const { pathname, search, hostname, port } = new URL(request.url ?? '')
    const isApi = /^\/(api|chain|exchange)\//.test(pathname)
    if (isApi) network.requests.push(pathname)
    await delay()
    const { method, headers } = request
    const forwarded = http.request({ hostname, port, method, headers, path: pathname + search })
    forwarded.on('error', () => response.destroy())
    forwarded.on('response', async (upstream) => {
      await delay()
      response.writeHead(upstream.statusCode ?? 500, upstream.headers)
      const count = (bytes: number) => {
        network.bytes += bytes
        if (isApi) network.apiBytes += bytes
      }
      upstream.pipe(throttle(DOWN, count)).pipe(response)
    })
    const count = (bytes: number) => {
      network.bytes += bytes
    }
    request.pipe(throttle(UP, count)).pipe(forwarded)
  })
  proxy.on('connect', (request, socket) => {
    const { hostname, port } = new URL(`http://${request.url}`)
    const target = connect(Number(port), hostname, () => {
      socket.write('HTTP/1.1 200 OK\r\n\r\n')
      target.pipe(socket).pipe(target)
    })
    for (const end of [target, socket]) end.on('error', () => end.destroy())
  })
  await new Promise<void>((resolve) => proxy.listen(0, '127.0.0.1', resolve))
  network.address = `http://127.0.0.1:${(proxy.address() as AddressInfo).port}`
  return network
}
