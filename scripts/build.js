import { buildApp, buildWorkers, install } from './prepare.js'

install()
const built = await Promise.all([buildApp(), buildWorkers()])
process.exitCode = built.includes(false) ? 1 : 0
