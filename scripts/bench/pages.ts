/**
 * Times the browser build beside a bare page made from the same libraries, and beside itself on a
 * better day: how soon it can be used, and how evenly its long lists scroll. Prints all as JSON.
 */
import { resolve } from 'node:path'
import fastifyStatic from '@fastify/static'
import fastify from 'fastify'
import type { Page } from 'playwright-core'
import { type Phone, World } from '../../journeys/harness'
import { lists, ROWS, scroll } from './lists'
import { compare, median } from './timing'

/** A phone is about so many times slower than this machine. */
const PHONE = 4
/** 4G at the edge of its reach. */
const slowLine = {
  offline: false,
  latency: 150,
  downloadThroughput: 1_600_000 / 8,
  uploadThroughput: 750_000 / 8,
}
const TIMEOUT_MS = 60_000
/** The bare page has tabs and nothing on them. */
const BARE = 'tab-assets'

type Conditions = { processor?: number; line?: typeof slowLine }

/** Tells when the element of a test id has been painted. */
function watch(testId: string) {
  const page = window as { paintedAt?: number }
  const observer = new MutationObserver(() => {
    if (!document.querySelector(`[data-testid="${testId}"]`)) return
    observer.disconnect()
    requestAnimationFrame(() =>
      setTimeout(() => {
        page.paintedAt = performance.now()
      }),
    )
  })
  observer.observe(document, { childList: true, subtree: true })
}

async function slowDown(page: Page, { processor = 1, line }: Conditions) {
  const devtools = await page.context().newCDPSession(page)
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: processor })
  if (line) await devtools.send('Network.emulateNetworkConditions', line)
  return devtools
}

async function startTime(
  { context }: Phone,
  address: string,
  conditions: Conditions = {},
  testId = 'home-send',
): Promise<number> {
  const page = await context.newPage()
  await slowDown(page, conditions)
  await page.addInitScript(watch, testId)
  await page.goto(address, { waitUntil: 'commit' })
  const painted = () => (window as { paintedAt?: number }).paintedAt
  const time = await page.waitForFunction(painted, null, { timeout: TIMEOUT_MS })
  const paintedAt = Number(await time.jsonValue())
  await page.close()
  return paintedAt
}

const world = new World()
const bare = fastify()

async function newPhone() {
  const phone = await world.phone()
  // The loader of these scripts names functions through a helper that a page does not have.
  await phone.context.addInitScript('globalThis.__name = (named) => named')
  return phone
}

async function firstVisit(address: string, conditions: Conditions, testId?: string) {
  const phone = await newPhone()
  const time = await startTime(phone, address, conditions, testId)
  await phone.context.close()
  return time
}

/** Some of the screens behind the home tab's "More", by the name of their entry. */
const screens = {
  gas: 'GasPack',
  invite: 'Invite',
  history: 'History',
  contacts: 'Contacts',
  walletconnect: 'WalletConnect',
  settings: 'Settings',
}

/** From the tap to the first button of the screen. */
async function openingTime(phone: Phone, entry: string, screen: string): Promise<number> {
  await phone.get('home-more').click()
  await phone.get(`more-${entry}`).click({ trial: true })
  const time = await phone.page.evaluate(
    ([tapped, opened]) =>
      new Promise<number>((resolve) => {
        const start = performance.now()
        document.querySelector<HTMLElement>(`[data-testid="${tapped}"]`)?.click()
        const look = () => {
          const isThere = document.querySelector(`[data-testid="${opened}"] [role="button"]`)
          if (isThere) setTimeout(() => resolve(performance.now() - start))
          else requestAnimationFrame(look)
        }
        look()
      }),
    [`more-${entry}`, `screen-${screen}`] as const,
  )
  await phone.closed()
  await phone.page.goBack()
  await phone.get('screen-home').waitFor()
  return time
}

async function openings(phone: Phone) {
  const first: number[] = []
  const second: number[] = []
  await phone.open()
  const devtools = await slowDown(phone.page, { processor: PHONE })
  for (const [entry, screen] of Object.entries(screens)) {
    first.push(await openingTime(phone, entry, screen))
    second.push(await openingTime(phone, entry, screen))
  }
  await devtools.detach() // the page is as quick as before
  return { measured: median(first), reference: median(second) }
}

/** The service takes its time with everything that a signed-in start asks for. */
async function behindSlowService(phone: Phone) {
  const account = '/api/consumer/v1/consumer'
  for (const path of ['auth/me', 'wallet/list', 'wallet/balance']) {
    await world.dev('fault', { path: `${account}/${path}`, delayMs: 8000, times: 1000 })
  }
  const time = await startTime(phone, world.origin, {}, 'home-total')
  await world.endFaults()
  return time
}

async function measure() {
  await world.open()
  await bare.register(fastifyStatic, {
    root: resolve(process.env.ZELVIAN_DIST ?? 'dist', 'bare'),
    preCompressed: true,
  })
  const bareAddress = await bare.listen({ host: '127.0.0.1', port: 0 })
  const app = await newPhone()
  const reference = await newPhone()
  const starts = (runs: number, conditions: Conditions) =>
    compare(
      runs,
      () => startTime(app, world.origin, conditions),
      () => startTime(reference, bareAddress, conditions, BARE),
    )

  const start = await starts(8, {})
  const slowProcessor = await starts(3, { processor: PHONE })
  const conditions = { processor: PHONE, line: slowLine }
  const slowFirst = await compare(
    2,
    () => firstVisit(world.origin, conditions),
    () => firstVisit(bareAddress, conditions, BARE),
  )

  await app.signUp('bench@example.com')
  const signedIn = await compare(
    3,
    () => behindSlowService(app),
    () => startTime(app, world.origin, {}, 'home-total'),
  )
  const opening = await openings(app)

  const scrolled: Record<string, number[]> = {}
  for (const [name, open] of Object.entries(lists)) {
    await app.open()
    await open(app)
    // The pages that hold the keys arrive in the first seconds after a start.
    await app.page.waitForLoadState('networkidle')
    scrolled[name] = await scroll(app.page)
  }
  await reference.page.goto(`${bareAddress}/?rows=${ROWS}`)
  await reference.page.getByText('Row 1', { exact: true }).waitFor()
  const bareFrames = await scroll(reference.page)

  return {
    start,
    slowProcessor,
    slowFirst,
    signedIn,
    opening,
    lists: Object.entries(scrolled).map(([name, frames]) => ({
      name,
      frame: { measured: Math.max(...frames), reference: Math.max(...bareFrames) },
    })),
  }
}

try {
  console.log(JSON.stringify(await measure()))
} finally {
  await bare.close()
  await world.close()
}
