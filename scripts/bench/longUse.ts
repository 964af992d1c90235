/**
 * Uses an account as it is after years: what a start brings, what is drawn and where nobody looks, what
 * is asked of nodes and by a hidden app, and a payment on a weak line. Prints all as JSON.
 */
import { join } from 'node:path'
import Driver from 'libsql'
import { Phone, World } from '../../journeys/harness'
import { signedIn } from '../../journeys/signedIn'
import { wait } from '../../src/platform/durations'
import { countRenders, rendersByScreen } from './renderCounts'
import { countRerenders } from './rerenders'
import { fillAccount } from './richAccount'
import { openSlowProxy } from './slowNetwork'
import { median } from './timing'

const PHONE = 4
const PAYMENTS = 3
const TABS = ['home', 'assets', 'trade', 'market'] as const
/** Of each kind of news on each tab. */
const TURNS = 5
/** Whoever is asked for money reads for some seconds. */
const READING_MS = 3000
/** Longer than any pause between two questions of a screen. */
const HIDDEN_MS = 35_000

const world = new World()

async function measure() {
  await world.open()
  const line = await openSlowProxy()
  const context = await world.chromium.newContext({
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    isMobile: true,
    deviceScaleFactor: 2,
    // Browsers take what is on this machine past every proxy, unless they are told.
    proxy: { server: line.address, bypass: '<-loopback>' },
  })
  await context.addInitScript('globalThis.__name = (named) => named')
  await context.addInitScript(countRenders)
  const phone = new Phone(world, context, await context.newPage())
  await phone.signUp('rich@example.com')
  const { ask, userId } = await signedIn(phone)
  const { list: wallets } = await ask('consumer/v1/consumer/wallet/list')
  const { EVM = '', SUI = '' } = wallets[0].addresses as Record<string, string>

  /** From the fingerprint to "sent". */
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
    line.isSlow = true
    await phone.button('Review transfer').click()
    await phone.get('confirm-to').waitFor()
    await wait(READING_MS)
    await phone.button('Confirm with Face ID').click()
    await phone.get('device-auth-confirm').click({ trial: true })
    line.reset()
    const start = performance.now()
    await phone.confirmDevice()
    await phone.get('tx-pending').or(phone.get('tx-confirmed')).first().waitFor()
    const time = performance.now() - start
    const { moved } = line
    line.isSlow = false
    await phone.get('tx-confirmed').waitFor()
    await wait(1000) // the app notes that it has heard of it
    return { time, moved }
  }
  await pay() // the screens have come once
  const payments: Awaited<ReturnType<typeof pay>>[] = []
  for (let turn = 0; turn < PAYMENTS; turn += 1) payments.push(await pay())

  await world.stopService() // nobody else writes meanwhile
  const db = new Driver(join(world.data, 'service.db'))
  const friend = fillAccount(db, userId, EVM)
  db.close()
  await world.startService()

  line.reset()
  await phone.open()
  await phone.get('home-total').waitFor()
  await wait(5000) // for whatever comes after the first screen
  const startBytes = line.answers

  for (const tab of ['assets', 'trade', 'market']) {
    await phone.get(`tab-${tab}`).click()
    await wait(1000)
  }
  await phone.tap('Chats')
  await phone.tap('Agree and continue')
  await phone.sees('Friend 3')

  const devtools = await context.newCDPSession(phone.page)
  await devtools.send('Performance.enable', { timeDomain: 'threadTicks' })
  const worked = async () => {
    const { metrics } = await devtools.send('Performance.getMetrics')
    return (metrics.find(({ name }) => name === 'TaskDuration')?.value ?? 0) * 1000
  }
  let messages = 0
  const happenings = {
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
      if (!answer.ok) throw new Error(`No message: ${await answer.text()}`)
    },
    balance: () => world.dev('fund', { chain: 'SUI', address: SUI, amount: '1' }),
  }
  /** The most work of a single happening, and all that was drawn on tabs that nobody sees. */
  const work = { message: 0, balance: 0 }
  let drawnHidden = 0
  for (const tab of TABS) {
    await phone.get(`tab-${tab}`).click()
    await wait(3000)
    for (const name of ['message', 'balance'] as const) {
      const times: number[] = []
      for (let turn = 0; turn < TURNS; turn += 1) {
        await phone.page.evaluate(rendersByScreen)
        const before = await worked()
        await happenings[name]()
        await wait(1000)
        times.push((await worked()) - before)
        const drawn = await phone.page.evaluate(rendersByScreen)
        for (const hidden of TABS) {
          if (hidden !== tab) drawnHidden += (drawn[`screen-${hidden}`] ?? 0) / TURNS / TABS.length
        }
      }
      // The fastest was disturbed least.
      work[name] = Math.max(work[name], Math.min(...times) * PHONE)
    }
  }

  await phone.get('tab-trade').click()
  await phone.get('trade-perp').click()
  await phone.get('perp-book').waitFor()
  await phone.goAway()
  await wait(2000) // what was under way ends
  line.reset()
  await wait(HIDDEN_MS)
  const requests = [...line.requests]
  if (requests.length) console.error('Asked while hidden:', requests)

  /** Public nodes lock out who asks more than a few things a second. */
  const nodesAsked = async (act?: () => Promise<void>) => {
    line.reset()
    await act?.()
    await wait(5000)
    return line.requests.filter((path) => path.startsWith('/chain/')).length
  }
  await phone.open()
  await phone.get('home-more').click()
  await wait(3000)
  const asked = await nodesAsked(() => phone.tap('Approvals'))
  await phone.page.goBack()
  await wait(500) // what was under way ends
  const approvals = { asked, askedLater: await nodesAsked() }

  const drawn = await countRerenders(phone, 'Friend 499', happenings.message)
  line.close()
  return {
    payment: median(payments.map(({ time }) => time)),
    paymentBytes: Math.max(...payments.map(({ moved }) => moved)),
    startBytes,
    drawnHidden,
    work,
    hiddenRequests: requests.length,
    approvals,
    drawn,
  }
}

try {
  console.log(JSON.stringify(await measure()))
} finally {
  await world.close()
}
process.exit(0)
