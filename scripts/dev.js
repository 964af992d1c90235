// Runs the app with live reload. A proxy serves Metro and the local service at the same address.
import { spawn } from 'node:child_process'
import { watch } from 'node:fs'
import { createServer, request } from 'node:http'
import { connect } from 'node:net'
import { join } from 'node:path'
import { freePort, readPort } from './port.js'
import { buildWorkers, dist, ready, root } from './prepare.js'

/** Paths that Metro serves: the page, code and assets. The service handles all others. */
const METRO_PATHS =
  /^\/($|\?|(g|u|live|rp|hongbao)(\/|\?|$)|(assets|_expo|hot|message|symbolicate|favicon\.svg)\b)|\.(bundle|map)(\?|$)/

const port = await readPort()
await ready(buildWorkers)

const [metroPort, servicePort] = [await freePort(), await freePort()]
const portFor = (url) => (METRO_PATHS.test(url) ? metroPort : servicePort)

const { CI: _, ...env } = process.env // with CI, Metro would not watch for changes
const start = (args, more, input) =>
  spawn(process.execPath, args, {
    cwd: root,
    env: { ...env, ...more },
    stdio: [input, 'inherit', 'inherit'],
  })
const children = [
  start(
    ['node_modules/expo/bin/cli', 'start', '--localhost', '--port', String(metroPort)],
    { EXPO_OFFLINE: '1', EXPO_NO_TELEMETRY: '1', KEY_PAGES: 'built' },
    'ignore',
  ),
  // Passkeys and links contain the port that the browser uses.
  start(
    ['node_modules/tsx/dist/cli.mjs', 'watch', '--clear-screen=false', 'service/main.ts'],
    { PORT: String(port), LISTEN_PORT: String(servicePort), ZELVIAN_DIST: dist },
    'ignore',
  ),
]

/** Both servers take a moment to start, and the service restarts after each change. */
const TIMEOUT_MS = 15_000

function forward(incoming, outgoing, startedAt = Date.now()) {
  const { method, url, headers } = incoming
  const target = { host: '127.0.0.1', port: portFor(url), agent: false }
  const upstream = request({ ...target, method, path: url, headers })
  upstream.on('response', (response) => {
    outgoing.writeHead(response.statusCode, response.headers)
    response.pipe(outgoing)
  })
  upstream.on('error', ({ code }) => {
    if (code === 'ECONNREFUSED' && Date.now() - startedAt < TIMEOUT_MS) {
      setTimeout(forward, 200, incoming, outgoing, startedAt)
    } else if (outgoing.headersSent) outgoing.destroy()
    else outgoing.writeHead(502).end()
  })
  upstream.on('socket', (socket) => {
    // Sends the body only after the connection is open, so that a retry can send it again.
    if (socket.connecting) socket.once('connect', () => incoming.pipe(upstream))
    else incoming.pipe(upstream)
  })
  const abort = () => upstream.destroy()
  outgoing.once('close', abort)
  upstream.once('close', () => outgoing.off('close', abort))
}

const proxy = createServer((incoming, outgoing) => forward(incoming, outgoing))
proxy.on('upgrade', ({ method, url, rawHeaders }, socket, head) => {
  const upstream = connect(portFor(url), '127.0.0.1', () => {
    const lines = [`${method} ${url} HTTP/1.1`]
    for (let index = 0; index < rawHeaders.length; index += 2) {
      lines.push(`${rawHeaders[index]}: ${rawHeaders[index + 1]}`)
    }
    upstream.write(`${lines.join('\r\n')}\r\n\r\n`)
    upstream.write(head)
    socket.pipe(upstream).pipe(socket)
  })
  for (const [one, other] of [
    [socket, upstream],
    [upstream, socket],
  ]) {
    one.on('error', () => other.destroy())
    one.on('close', () => other.destroy())
  }
})
proxy.listen(port, '127.0.0.1')
Promise.all(['/', '/health'].map((path) => fetch(`http://localhost:${port}${path}`))).then(
  () => console.log(`\nReady at http://localhost:${port}`),
  () => {}, // stopped before both were ready
)

// Rebuilds the key pages after a change. They need a reload of the page.
let building = Promise.resolve()
let debounce
watch(join(root, 'workers'), { recursive: true }, () => {
  clearTimeout(debounce)
  debounce = setTimeout(() => {
    building = building.then(buildWorkers)
  }, 100)
})

let stopping = false
function stop(signal) {
  if (stopping) return
  stopping = true
  for (const child of children) child.kill(signal)
}
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => stop(signal))
const ends = children.map((child) => new Promise((resolve) => child.on('exit', resolve)))
await Promise.race(ends)
stop('SIGTERM')
await Promise.all(ends)
process.exit()
