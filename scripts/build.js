import { buildApp, buildService, buildWorkers, install } from './prepare.js'

install()
const built = await Promise.all([buildApp(), buildWorkers(), buildService()])
process.exitCode = built.includes(false) ? 1 : 0
