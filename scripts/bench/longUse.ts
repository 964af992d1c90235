/**
 * Measures the app with an account after years of use: traffic at startup, renders on visible and
 * hidden tabs, background requests, and a payment on a slow network. Prints the results as JSON.
 */
import { join } from 'node:path'
import Driver from 'libsql'
import type { Page } from 'playwright-core'
import { getSession } from '../../journeys/getSession'
import { Phone, World } from '../../journeys/harness'
import { wait } from '../../src/platform/durations'
import { BARE_PAGE_TAB, serveBarePage } from './barePage'
import { countRenders, rendersByScreen } from './renderCounts'
import { countRerenders } from './rerenders'
import { fillAccount } from './richAccount'
import { openSlowProxy } from './slowNetwork'
import { median } from './timing'

const PHONE_SLOWDOWN = 4
const PAYMENTS = 3
const TABS = ['home', 'assets', 'trade', 'market'] as const
/** Repetitions of each event on each tab. */
const RUNS = 5
/** Users read the confirmation for a few seconds. */
const READING_MS = 3000
/** Longer than any polling interval. */
const HIDDEN_MS = 35_000

const world = new World()

/** Returns a function that reads how much CPU time the page's main thread has used, on a phone. */
async function watchCpuTime(page: Page) {
  const devtools = await page.context().newCDPSession(page)
  await devtools.send('Performance.enable', { timeDomain: 'threadTicks' })
  return async () => {
    const { metrics } = await devtools.send('Performance.getMetrics')
    const seconds = metrics.find(({ name }) => name === 'TaskDuration')?.value ?? 0
    return seconds * 1000 * PHONE_SLOWDOWN
  }
}

/** Measures the start of the bare page. Slow machines need more CPU time for this, too. */
async function bareStart() {
  const bare = await serveBarePage()
  const times: number[] = []
  for (let run = 0; run < RUNS; run += 1) {
    const page = await world.chromium.newPage()
    const cpuTime = await watchCpuTime(page)
    await page.goto(bare.address)
    await page.getByTestId(BARE_PAGE_TAB).waitFor()
    times.push(await cpuTime())
    await page.close()
  }
  await bare.close()
  return Math.min(...times)
}

async function measure() {
  await world.open()
  const proxy = await openSlowProxy()
  const context = await world.chromium.newContext({
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    isMobile: true,
    deviceScaleFactor: 2,
    // Browsers bypass proxies for local addresses by default.
    proxy: { server: proxy.address, bypass: '<-loopback>' },
  })
  await context.addInitScript('globalThis.__name = (named) => named')
  await context.addInitScript(countRenders)
  const phone = new Phone(world, context, await context.newPage())
  await phone.signUp('rich@example.com')
  const { callApi, userId } = await getSession(phone)
  const { list: wallets } = await callApi('consumer/v1/consumer/wallet/list')
  const { EVM = '', SUI = '' } = wallets[0].addresses as Record<string, string>

  /** Measures the time from the fingerprint to "sent". */
  async function pay() {
    await phone.open()
    await phone.get('home-send').click()
    await phone.fillTransfer({
      network: 'Ethereum',
      to: '0x8617E340B3D01FA5F11F306F4090FD50E238070D',
      amount: `0.00${1 + Math.floor(Math.random() * 1e6)}`,
    })
    await phone.get('send-fee').waitFor()
    await phone.page.waitForLoadState('networkidle')
    proxy.isSlow = true
    await phone.button('Review transfer').click()
    await phone.get('confirm-to').waitFor()
    await wait(READING_MS)
    await phone.button('Confirm with Face ID').click()
    await phone.get('device-auth-confirm').click({ trial: true })
    proxy.reset()
    const start = performance.now()
    await phone.confirmDevice()
    await phone.get('tx-pending').or(phone.get('tx-confirmed')).first().waitFor()
    const time = performance.now() - start
    const { bytes } = proxy
    proxy.isSlow = false
    await phone.get('tx-confirmed').waitFor()
    await wait(1000) // the app saves the confirmation
    return { time, bytes }
  }
  await pay() // loads the screens
  const payments: Awaited<ReturnType<typeof pay>>[] = []
  for (let run = 0; run < PAYMENTS; run += 1) payments.push(await pay())

  await world.stopService() // the database must have no other writer
  const db = new Driver(join(world.data, 'service.db'))
  const friend = fillAccount(db, userId, EVM)
  db.close()
  await world.startService()

  proxy.reset()
  await phone.open()
  await phone.get('home-total').waitFor()
  await wait(5000) // for requests after the first screen
  const startBytes = proxy.apiBytes

  for (const tab of ['assets', 'trade', 'market']) {
    await phone.get(`tab-${tab}`).click()
    await wait(1000)
  }
  await phone.tap('Chats')
  await phone.tap('Agree and continue')
  await phone.sees('Friend 3')

  const cpuTime = await watchCpuTime(phone.page)
  let messages = 0
  const events = {
    async message() {
      messages += 1
      const answer = await fetch(`${world.origin}/api/im/v1/im/messages`, {
        method: 'POST',
        headers: {
          'content-type': 'application/json',
          authorization: `Bearer ${friend.token}`,
        },
        body: JSON.stringify({
          convId: friend.convId,
          clientMsgId: `bench-${messages}`,
          type: 'text',
          body: 'Are you there?',
        }),
      })
      if (!answer.ok) throw new Error(`Could not send a message: ${await answer.text()}`)
    },
    balance: () => world.dev('fund', { chain: 'SUI', address: SUI, amount: '1' }),
  }
  /** The highest CPU time of each event, and the renders on hidden tabs. */
  const cpuMs = { message: 0, balance: 0, bareStart: await bareStart() }
  let hiddenRenders = 0
  for (const tab of TABS) {
    await phone.get(`tab-${tab}`).click()
    await wait(3000)
    for (const name of ['message', 'balance'] as const) {
      const times: number[] = []
      for (let run = 0; run < RUNS; run += 1) {
        await phone.page.evaluate(rendersByScreen)
        const before = await cpuTime()
        await events[name]()
        await wait(1000)
        times.push((await cpuTime()) - before)
        const renders = await phone.page.evaluate(rendersByScreen)
        for (const hidden of TABS) {
          if (hidden !== tab)
            hiddenRenders += (renders[`screen-${hidden}`] ?? 0) / RUNS / TABS.length
        }
      }
      // Other programs influence the fastest run least.
      cpuMs[name] = Math.max(cpuMs[name], Math.min(...times))
    }
  }

  await phone.get('tab-trade').click()
  await phone.get('trade-perp').click()
  await phone.get('perp-book').waitFor()
  await phone.toBackground()
  await wait(2000) // pending requests finish
  proxy.reset()
  await wait(HIDDEN_MS)
  const requests = [...proxy.requests]
  if (requests.length) console.error('Requests in the background:', requests)

  /** Counts requests to nodes. Public nodes block clients that send more than a few per second. */
  const countNodeRequests = async (action?: () => Promise<void>) => {
    proxy.reset()
    await action?.()
    await wait(5000)
    return proxy.requests.filter((path) => path.startsWith('/chain/')).length
  }
  await phone.open()
  await phone.get('home-more').click()
  await wait(3000)
  const onOpen = await countNodeRequests(() => phone.tap('Approvals'))
  await phone.page.goBack()
  await wait(500) // pending requests finish
  const approvals = { onOpen, afterLeaving: await countNodeRequests() }

  const renders = await countRerenders(phone, 'Friend 499', events.message)
  proxy.close()
  return {
    payment: median(payments.map(({ time }) => time)),
    paymentBytes: Math.max(...payments.map(({ bytes }) => bytes)),
    startBytes,
    hiddenRenders,
    cpuMs,
    hiddenRequests: requests.length,
    approvals,
    renders,
  }
}

try {
  console.log(JSON.stringify(await measure()))
} finally {
  await world.close()
}
process.exit(0)
