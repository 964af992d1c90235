// Builds what the browser tests need, unless it is up to date. So single files can run, too.
import { buildApp, buildPhones, buildService, buildWorkers, findChromium } from './prepare.js'

export default async function build({ name }) {
  process.env.CHROMIUM = findChromium()
  const workers = buildWorkers()
  const built = await Promise.all([
    workers,
    buildService(),
    name === 'phones' ? workers.then(buildPhones) : buildApp(),
  ])
  if (built.includes(false)) throw new Error('The build failed, see the errors above.')
  if (name !== 'journeys') return undefined
  const { createAccounts } = await import('../journeys/createAccounts')
  return createAccounts()
}
