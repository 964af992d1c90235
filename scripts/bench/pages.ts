/**
 * Measures how soon the browser build is usable and how smoothly its long lists scroll. The
 * references are a minimal page with the same libraries, and the app itself under better
 * conditions. Prints the results as JSON.
 */
import type { Page } from 'playwright-core'
import { type Phone, World } from '../../journeys/harness'
import { BARE_PAGE_TAB, serveBarePage } from './barePage'
import { lists, ROWS, scroll } from './lists'
import { compare, median } from './timing'

/** Phones are about this many times slower than this machine. */
const PHONE_SLOWDOWN = 4
/** A weak 4G connection. */
const slowNetwork = {
  offline: false,
  latency: 150,
  downloadThroughput: 1_600_000 / 8,
  uploadThroughput: 750_000 / 8,
}
const TIMEOUT_MS = 60_000

type Conditions = { processor?: number; network?: typeof slowNetwork }

/** Notes when the element with this test ID has been painted. */
function watchPaint(testId: string) {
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

async function slowDown(page: Page, { processor = 1, network }: Conditions) {
  const devtools = await page.context().newCDPSession(page)
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: processor })
  if (network) await devtools.send('Network.emulateNetworkConditions', network)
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
  await page.addInitScript(watchPaint, testId)
  await page.goto(address, { waitUntil: 'commit' })
  const painted = () => (window as { paintedAt?: number }).paintedAt
  const time = await page.waitForFunction(painted, null, { timeout: TIMEOUT_MS })
  const paintedAt = Number(await time.jsonValue())
  await page.close()
  return paintedAt
}

const world = new World()
const bare = await serveBarePage()

async function newPhone() {
  const phone = await world.phone()
  // esbuild names functions with a helper that doesn't exist in the page.
  await phone.context.addInitScript('globalThis.__name = (named) => named')
  return phone
}

async function firstVisit(address: string, conditions: Conditions, testId?: string) {
  const phone = await newPhone()
  const time = await startTime(phone, address, conditions, testId)
  await phone.context.close()
  return time
}

/** Screens behind "More" on the home tab, by the name of their entry. */
const screens = {
  gas: 'GasPack',
  invite: 'Invite',
  history: 'History',
  contacts: 'Contacts',
  walletconnect: 'WalletConnect',
  settings: 'Settings',
}

/** Measures from the tap to the first button of the screen. */
async function openingTime(phone: Phone, entry: string, screen: string): Promise<number> {
  await phone.get('home-more').click()
  await phone.get(`more-${entry}`).click({ trial: true })
  const time = await phone.page.evaluate(
    ([tapped, opened]) =>
      new Promise<number>((resolve) => {
        const start = performance.now()
        document.querySelector<HTMLElement>(`[data-testid="${tapped}"]`)?.click()
        const check = () => {
          const isThere = document.querySelector(`[data-testid="${opened}"] [role="button"]`)
          if (isThere) setTimeout(() => resolve(performance.now() - start))
          else requestAnimationFrame(check)
        }
        check()
      }),
    [`more-${entry}`, `screen-${screen}`] as const,
  )
  await phone.sheetsClosed()
  await phone.page.goBack()
  await phone.get('screen-home').waitFor()
  return time
}

async function openingTimes(phone: Phone) {
  const first: number[] = []
  const second: number[] = []
  await phone.open()
  const devtools = await slowDown(phone.page, { processor: PHONE_SLOWDOWN })
  for (const [entry, screen] of Object.entries(screens)) {
    first.push(await openingTime(phone, entry, screen))
    second.push(await openingTime(phone, entry, screen))
  }
  await devtools.detach() // ends the throttling
  return { measured: median(first), reference: median(second) }
}

/** Measures a signed-in start while the service responds slowly. */
async function startWithSlowService(phone: Phone) {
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
  const app = await newPhone()
  const reference = await newPhone()
  const compareStarts = (runs: number, conditions: Conditions) =>
    compare(
      runs,
      () => startTime(app, world.origin, conditions),
      () => startTime(reference, bare.address, conditions, BARE_PAGE_TAB),
    )

  const start = await compareStarts(8, {})
  const slowProcessor = await compareStarts(3, { processor: PHONE_SLOWDOWN })
  const conditions = { processor: PHONE_SLOWDOWN, network: slowNetwork }
  const slowFirst = await compare(
    2,
    () => firstVisit(world.origin, conditions),
    () => firstVisit(bare.address, conditions, BARE_PAGE_TAB),
  )

  await app.signUp('bench@example.com')
  const signedIn = await compare(
    3,
    () => startWithSlowService(app),
    () => startTime(app, world.origin, {}, 'home-total'),
  )
  const opening = await openingTimes(app)

  const scrolled: Record<string, number[]> = {}
  for (const [name, open] of Object.entries(lists)) {
    await app.open()
    await open(app)
    // The key pages load in the first seconds after a start.
    await app.page.waitForLoadState('networkidle')
    scrolled[name] = await scroll(app.page)
  }
  await reference.page.goto(`${bare.address}/?rows=${ROWS}`)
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
