import http from 'node:http'
import { type AddressInfo, connect } from 'node:net'
import { Transform } from 'node:stream'
import { wait } from '../../src/platform/durations'

/** Bytes a second, and half of the way there and back. */
const UP = 750_000 / 8
const DOWN = 1_600_000 / 8
const ONE_WAY_MS = 75

/**
 * A line between a browser and the service, as its proxy: other than the browser's own slow lines it
 * also slows the workers of its pages, and it counts what it carries. Sockets pass as they are.
 */
export async function openSlowProxy() {
  const line = {
    address: '',
    isSlow: false,
    /** Bytes of all requests and answers, and how many there were, as `reset` began. */
    moved: 0,
    answers: 0,
    requests: [] as string[],
    reset: () => Object.assign(line, { moved: 0, answers: 0, requests: [] }),
    close: () => {
      proxy.closeAllConnections()
      proxy.close()
    },
  }
  const freeAt = { [UP]: 0, [DOWN]: 0 }

  /** Carries one direction of one request; all share what the line has room for. */
  const way = (perSecond: typeof UP | typeof DOWN, count: (bytes: number) => void) => {
    let last = Promise.resolve()
    return new Transform({
      transform(chunk: Buffer, _encoding, done) {
        count(chunk.length)
        if (!line.isSlow) return done(null, chunk)
        const now = performance.now()
        const takes = (chunk.length / perSecond) * 1000
        const sentAt = Math.max(now, freeAt[perSecond] ?? 0) + takes
        freeAt[perSecond] = sentAt
        last = new Promise((arrived) => {
          setTimeout(() => {
            this.push(chunk)
            arrived()
          }, sentAt - now)
        })
        done()
      },
      flush: (done) => void last.then(() => done()),
    })
  }

  const pause = () => wait(line.isSlow ? ONE_WAY_MS : 0)

  const proxy = http.createServer(async (asked, answer) => {
    const { pathname, search, hostname, port } = new URL(asked.url ?? '')
    const isApi = /^\/(api|chain|exchange)\//.test(pathname)
    if (isApi) line.requests.push(pathname)
    await pause()
    const { method, headers } = asked
    const passed = http.request({ hostname, port, method, headers, path: pathname + search })
    passed.on('error', () => answer.destroy())
    passed.on('response', async (given) => {
      await pause()
      answer.writeHead(given.statusCode ?? 500, given.headers)
      const count = (bytes: number) => {
        line.moved += bytes
        if (isApi) line.answers += bytes
      }
      given.pipe(way(DOWN, count)).pipe(answer)
    })
    const count = (bytes: number) => {
      line.moved += bytes
    }
    asked.pipe(way(UP, count)).pipe(passed)
  })
  proxy.on('connect', (asked, socket) => {
    const { hostname, port } = new URL(`http://${asked.url}`)
    const passed = connect(Number(port), hostname, () => {
      socket.write('HTTP/1.1 200 OK\r\n\r\n')
      passed.pipe(socket).pipe(passed)
    })
    for (const end of [passed, socket]) end.on('error', () => end.destroy())
  })
  await new Promise<void>((resolve) => proxy.listen(0, '127.0.0.1', resolve))
  line.address = `http://127.0.0.1:${(proxy.address() as AddressInfo).port}`
  return line
}
