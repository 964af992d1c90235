import { spawn } from 'node:child_process'
import { join } from 'node:path'
import { publicPort } from './port.js'
import { buildApp, buildService, buildWorkers, dist, ready, root } from './prepare.js'

const port = await publicPort()
await ready(buildApp, buildWorkers, buildService)

/** What ends sooner would do so again. */
const LASTING_MS = 10_000

let service
let stopping = false

function serve() {
  const startedAt = Date.now()
  service = spawn(process.execPath, ['--enable-source-maps', join(dist, 'service/main.js')], {
    cwd: root,
    env: { ...process.env, PORT: String(port), ZELVIAN_DIST: dist },
    stdio: 'inherit',
  })
  service.on('exit', (code, signal) => {
    if (stopping || code === 0) process.exit(code ?? 0)
    if (signal) console.error(`The service crashed (${signal}); the lines above tell why.`)
    if (Date.now() - startedAt < LASTING_MS) process.exit(1)
    console.error('It starts again.')
    serve()
  })
}
serve()

// The terminal sends Ctrl-C to both; this one waits until the service has stopped what it started.
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) {
  process.on(signal, () => {
    stopping = true
    service.kill(signal)
  })
}
