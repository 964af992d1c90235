// One journey can be run by itself: what it walks through is built first, unless that is done.
import { buildApp, buildWorkers, findChromium } from './prepare.js'

export default async function build() {
  process.env.CHROMIUM = findChromium()
  const built = await Promise.all([buildApp(), buildWorkers()])
  if (built.includes(false)) throw new Error('The build failed; the lines above tell why.')
}
