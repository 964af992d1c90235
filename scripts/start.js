import { spawn } from 'node:child_process'
import { join } from 'node:path'
import { publicPort } from './port.js'
import {
  buildApp,
  buildService,
  buildWorkers,
  dist,
  giveUp,
  install,
  needNode20,
  root,
} from './prepare.js'

needNode20()
const port = await publicPort()

install()
const built = await Promise.all([buildApp(), buildWorkers(), buildService()])
if (built.includes(false)) giveUp('The build failed; the lines above tell why.')

const service = spawn(process.execPath, ['--enable-source-maps', join(dist, 'service/main.js')], {
  cwd: root,
  env: { ...process.env, PORT: String(port), ZELVIAN_DIST: dist },
  stdio: 'inherit',
})
// The terminal sends Ctrl-C to both; this one waits until the service has stopped what it started.
let stopping = false
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) {
  process.on(signal, () => {
    stopping = true
    service.kill(signal)
  })
}
service.on('exit', (code, signal) => {
  if (signal && !stopping) {
    giveUp(`The service crashed (${signal}); the lines above tell why. Start it again.`)
  }
  process.exit(code ?? 0)
})
