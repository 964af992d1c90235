/**
 * Times the browser build beside a bare page made from the same libraries: how soon its tabs can be
 * used, and how evenly its long lists scroll. Prints both as JSON.
 */
import { join } from 'node:path'
import fastifyStatic from '@fastify/static'
import fastify from 'fastify'
import type { BrowserContext } from 'playwright-core'
import { World } from '../../journeys/harness'
import { lists, ROWS, scroll } from './lists'

const STARTS = 15

/** Tells when the tab bar has been painted. */
function watchTabs() {
  const page = window as { tabsAt?: number }
  const observer = new MutationObserver(() => {
    if (!document.querySelector('[data-testid="tab-assets"]')) return
    observer.disconnect()
    requestAnimationFrame(() =>
      setTimeout(() => {
        page.tabsAt = performance.now()
      }),
    )
  })
  observer.observe(document, { childList: true, subtree: true })
}

async function startTime(context: BrowserContext, address: string): Promise<number> {
  const page = await context.newPage()
  await page.addInitScript(watchTabs)
  await page.goto(address, { waitUntil: 'commit' })
  const tabsAt = await page.waitForFunction(() => (window as { tabsAt?: number }).tabsAt)
  const time = Number(await tabsAt.jsonValue())
  await page.close()
  return time
}

const world = new World()
const bare = fastify()

async function measure() {
  await world.open()
  await bare.register(fastifyStatic, { root: join(process.env.ZELVIAN_DIST ?? 'dist', 'bare') })
  const bareAddress = await bare.listen({ host: '127.0.0.1', port: 0 })
  const app = await world.phone()
  const reference = await world.phone()
  for (const { context } of [app, reference]) {
    // The loader of these scripts names functions through a helper that a page does not have.
    await context.addInitScript('globalThis.__name = (named) => named')
  }

  const starts = { measured: [] as number[], reference: [] as number[] }
  for (let run = 0; run < STARTS; run += 1) {
    // In turns, so that whatever else this machine does slows both alike.
    starts.measured.push(await startTime(app.context, world.origin))
    starts.reference.push(await startTime(reference.context, bareAddress))
  }

  await app.signUp('bench@example.com')
  const scrolled: Record<string, number[]> = {}
  for (const [name, open] of Object.entries(lists)) {
    await app.open()
    await open(app)
    scrolled[name] = await scroll(app.page)
  }
  await reference.page.goto(`${bareAddress}/?rows=${ROWS}`)
  await reference.page.getByText('Row 1', { exact: true }).waitFor()
  const bareFrames = await scroll(reference.page)

  return {
    // The fastest run is the one that nothing else disturbed.
    start: {
      measured: Math.min(...starts.measured),
      reference: Math.min(...starts.reference),
    },
    lists: Object.entries(scrolled).map(([name, frames]) => ({
      name,
      frame: { measured: Math.max(...frames), reference: Math.max(...bareFrames) },
      slowFrames: frames.filter((time) => time > 50).length,
      frames: frames.length,
    })),
  }
}

try {
  console.log(JSON.stringify(await measure()))
} finally {
  await bare.close()
  await world.close()
}
