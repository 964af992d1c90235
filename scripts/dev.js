// The app while it is being written: a saved change shows in the open browser at once, and the place
// in the app stays. The toolkit's development server and the local service share one origin here.
import { spawn } from 'node:child_process'
import { watch } from 'node:fs'
import { createServer, request } from 'node:http'
import { connect } from 'node:net'
import { join } from 'node:path'
import { anyPort, publicPort } from './port.js'
import { buildWorkers, dist, ready, root } from './prepare.js'

/** What the development server answers: the page under each of its addresses, code and pictures. */
const TOOLKIT =
  /^\/($|\?|(g|u|live|rp|hongbao)(\/|\?|$)|(assets|_expo|hot|message|symbolicate|favicon\.svg)\b)|\.(bundle|map)(\?|$)/

const port = await publicPort()
await ready(buildWorkers)

const [toolkitPort, servicePort] = [await anyPort(), await anyPort()]
const portFor = (url) => (TOOLKIT.test(url) ? toolkitPort : servicePort)

const { CI: _, ...env } = process.env // the development server would not look for changes there
const start = (args, more, input) =>
  spawn(process.execPath, args, {
    cwd: root,
    env: { ...env, ...more },
    stdio: [input, 'inherit', 'inherit'],
  })
const children = [
  start(
    ['node_modules/expo/bin/cli', 'start', '--localhost', '--port', String(toolkitPort)],
    { EXPO_OFFLINE: '1', EXPO_NO_TELEMETRY: '1', KEY_PAGES: 'built' },
    'ignore',
  ),
  // Passkeys and links name the port that the browser sees.
  start(
    ['node_modules/tsx/dist/cli.mjs', 'watch', '--clear-screen=false', 'service/main.ts'],
    { PORT: String(port), LISTEN_PORT: String(servicePort), ZELVIAN_DIST: dist },
    'ignore',
  ),
]

/** Both servers take a moment to start, and the service starts anew after each change. */
const TIMEOUT_MS = 15_000

function pass(incoming, outgoing, since = Date.now()) {
  const { method, url, headers } = incoming
  const to = { host: '127.0.0.1', port: portFor(url), agent: false }
  const onward = request({ ...to, method, path: url, headers })
  onward.on('response', (answer) => {
    outgoing.writeHead(answer.statusCode, answer.headers)
    answer.pipe(outgoing)
  })
  onward.on('error', ({ code }) => {
    if (code === 'ECONNREFUSED' && Date.now() - since < TIMEOUT_MS) {
      setTimeout(pass, 200, incoming, outgoing, since)
    } else if (outgoing.headersSent) outgoing.destroy()
    else outgoing.writeHead(502).end()
  })
  onward.on('socket', (socket) => {
    // Nothing of the body is used up before somebody takes it.
    if (socket.connecting) socket.once('connect', () => incoming.pipe(onward))
    else incoming.pipe(onward)
  })
  const drop = () => onward.destroy()
  outgoing.once('close', drop)
  onward.once('close', () => outgoing.off('close', drop))
}

const proxy = createServer((incoming, outgoing) => pass(incoming, outgoing))
proxy.on('upgrade', ({ method, url, rawHeaders }, socket, head) => {
  const onward = connect(portFor(url), '127.0.0.1', () => {
    const lines = [`${method} ${url} HTTP/1.1`]
    for (let at = 0; at < rawHeaders.length; at += 2) {
      lines.push(`${rawHeaders[at]}: ${rawHeaders[at + 1]}`)
    }
    onward.write(`${lines.join('\r\n')}\r\n\r\n`)
    onward.write(head)
    socket.pipe(onward).pipe(socket)
  })
  for (const [one, other] of [
    [socket, onward],
    [onward, socket],
  ]) {
    one.on('error', () => other.destroy())
    one.on('close', () => other.destroy())
  }
})
proxy.listen(port, '127.0.0.1')
Promise.all(['/', '/health'].map((path) => fetch(`http://localhost:${port}${path}`))).then(
  () => console.log(`\nSaved changes show at http://localhost:${port}`),
  () => {}, // stopped before it was ready
)

// The key-worker pages are built whole; the next reload of the page takes them.
let building = Promise.resolve()
let changed
watch(join(root, 'workers'), { recursive: true }, () => {
  clearTimeout(changed)
  changed = setTimeout(() => {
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
