import { spawn } from 'node:child_process'
import { createServer } from 'node:net'
import { buildApp, buildWorkers, dist, giveUp, install, needNode20, root } from './prepare.js'

needNode20()
const port = Number(process.env.PORT ?? 8080)

await new Promise((resolve) => {
  const probe = createServer()
  probe.once('error', () => giveUp(`Port ${port} is in use: stop what runs there, or set PORT.`))
  probe.listen(port, '127.0.0.1', () => probe.close(resolve))
})

install()
const built = await Promise.all([buildApp(), buildWorkers()])
if (built.includes(false)) giveUp('The build failed; the lines above tell why.')

const service = spawn(process.execPath, ['--import', 'tsx', 'service/main.ts'], {
  cwd: root,
  env: { ...process.env, PORT: String(port), ZELVIAN_DIST: dist },
  stdio: 'inherit',
})
// The terminal sends Ctrl-C to both; this one waits until the service has stopped what it started.
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) {
  process.on(signal, () => service.kill(signal))
}
service.on('exit', (code) => process.exit(code ?? 0))
