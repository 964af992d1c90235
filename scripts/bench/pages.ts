/**
 * Times the browser build beside a bare page made from the same libraries: how soon its tabs can be
 * used, and how evenly 5,000 rows scroll. Prints both as JSON.
 */
import { join } from 'node:path'
import fastifyStatic from '@fastify/static'
import fastify from 'fastify'
import type { BrowserContext, Page } from 'playwright-core'
import { World } from '../../journeys/harness'

const STARTS = 15
const ROWS = 5_000
/** A brisk fling. */
const PIXELS_PER_FRAME = 400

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

/** Scrolls the longest list of the page from top to end; answers the time of each frame. */
async function scroll(page: Page): Promise<number[]> {
  return page.evaluate(async (step) => {
    const rest = (element: Element) => element.scrollHeight - element.clientHeight
    const [list] = [...document.querySelectorAll('*')].sort((a, b) => rest(b) - rest(a))
    if (!list || rest(list) < 100_000) throw new Error('The list is not there.')
    const frame = () => new Promise(requestAnimationFrame)
    const times: number[] = []
    let before = await frame()
    for (let top = -1; list.scrollTop !== top; ) {
      top = list.scrollTop
      list.scrollTop += step
      const now = await frame()
      times.push(Number(now) - Number(before))
      before = now
    }
    return times
  }, PIXELS_PER_FRAME)
}

const records = Array.from({ length: ROWS }, (_, index) => ({
  id: index,
  chain: index % 3 ? 'ETH' : 'TRX',
  tx_hash: `0x${index.toString(16).padStart(64, '0')}`,
  direction: index % 2 ? 'in' : 'out',
  from_address: '0x52908400098527886E0F7030069857D2E4169EE7',
  to_address: '0x8617E340B3D01FA5F11F306F4090FD50E238070D',
  token_symbol: 'USDT',
  amount_raw: String(index + 1),
  status: 'confirmed',
  created_at: new Date(Date.now() - index * 3_600_000).toISOString(),
}))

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
  await app.context.route('**/consumer/tx?*', (route) =>
    route.fulfill({ json: { list: records, total: ROWS } }),
  )
  await app.get('tab-assets').click()
  await app.get('assets-history').click()
  await app.get('history-row').waitFor()
  const frames = await scroll(app.page)
  await reference.page.goto(`${bareAddress}/?rows=${ROWS}`)
  await reference.page.getByText('Row 1', { exact: true }).waitFor()
  const bareFrames = await scroll(reference.page)

  return {
    // The fastest run is the one that nothing else disturbed.
    start: {
      measured: Math.min(...starts.measured),
      reference: Math.min(...starts.reference),
    },
    frame: { measured: Math.max(...frames), reference: Math.max(...bareFrames) },
    slowFrames: frames.filter((time) => time > 50).length,
    frames: frames.length,
  }
}

try {
  console.log(JSON.stringify(await measure()))
} finally {
  await bare.close()
  await world.close()
}
