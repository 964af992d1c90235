import { spawn } from 'node:child_process'
import { join } from 'node:path'
import { readPort } from './port.js'
import { buildApp, buildService, buildWorkers, dist, ready, root } from './prepare.js'

const port = await readPort()
await ready(buildApp, buildWorkers, buildService)

/** A service that crashes sooner is not restarted, because it would crash again. */
const MIN_RUNTIME_MS = 10_000

let service
let stopping = false

function startService() {
  const startedAt = Date.now()
  service = spawn(process.execPath, ['--enable-source-maps', join(dist, 'service/main.js')], {
    cwd: root,
    env: { ...process.env, PORT: String(port), ZELVIAN_DIST: dist },
    stdio: 'inherit',
  })
  service.on('exit', (code, signal) => {
    if (stopping || code === 0) process.exit(code ?? 0)
    if (signal) console.error(`The service crashed (${signal}), see the errors above.`)
    if (Date.now() - startedAt < MIN_RUNTIME_MS) process.exit(1)
    console.error('Restarting the service.')
    startService()
  })
}
startService()

// Ctrl-C also reaches the service. Waits until it has stopped its own processes.
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) {
  process.on(signal, () => {
    stopping = true
    service.kill(signal)
  })
}
