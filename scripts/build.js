// Builds the browser app and its key pages for a public service.
import { buildApp, buildWorkers, ready } from './prepare.js'

await ready(buildApp, buildWorkers)
const { require: load } = await import('tsx/cjs/api')
const { missingIn, readSettings } = load('./settings.ts', import.meta.url)
for (const line of missingIn(readSettings())) console.warn(line)
