/*
 * Builds a small site, serves it from a temporary folder and opens it in the app's browser, where
 * it asks for signatures and payments on Solana, Tron and Sui. A test starts a request with
 * `callSite` without awaiting it, answers the sheet with `confirm` or `reject`, and only then
 * awaits the result; awaiting it earlier would block, since the site waits for the user. The tests
 * share one phone, one frame and one world, so balances carry over within the file.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import type { Frame } from 'playwright-core'
import { build } from 'vite'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Phone, World } from './harness'
import type { site as Site } from './librarySite/main'
import { openTestSite } from './testSite'

const world = new World()
const folder = mkdtempSync(join(tmpdir(), 'zelvian-site-'))
let ann: Phone
let server: Awaited<ReturnType<typeof openTestSite>>
let frame: Frame

beforeAll(async () => {
  const root = fileURLToPath(new URL('librarySite', import.meta.url))
  const output = { outDir: folder, emptyOutDir: true }
  // Starts the world without awaiting it, so that it opens while Vite builds the site. It must be
  // ready before its origin is read below.
  const worldReady = world.openWithAccounts()
  await build({ configFile: false, logLevel: 'error', root, build: output })
  await worldReady
  server = await openTestSite(folder, world.origin)
  ann = await world.phoneOf('ann')
  await ann.get('tab-discover').click()
  await ann.page.getByLabel('Search DApps or enter a URL', { exact: true }).fill(server.url)
  await ann.button('Open').click()
  await ann.button('Open anyway').click()
  await ann.page.frameLocator(`iframe[src="${server.url}"]`).getByText('Ready').waitFor()
  // The lookup doesn't wait and returns null if the frame isn't there, which the cast would hide.
  // That's why the text of the site is awaited first.
  frame = ann.page.frame({ url: server.url }) as Frame
})
afterAll(async () => {
  // If the setup failed early, `server` is still undefined, and the world and the folder must be
  // cleaned up all the same.
  server?.close()
  await world.close()
  rmSync(folder, { recursive: true, force: true })
})

/**
 * Derived from the site's own object, so a wrong function name or argument in a test is a type
 * error. Only the type is imported; the site's code runs in the frame.
 */
type Calls<Chain extends keyof typeof Site> = (typeof Site)[Chain]

/** Calls a function of the site. Returns its result, or its error as text. */
function callSite<Chain extends keyof typeof Site, Name extends keyof Calls<Chain> & string>(
  chain: Chain,
  name: Name,
  ...args: Calls<Chain>[Name] extends (...args: infer Args) => unknown ? Args : never
): Promise<unknown> {
  // The callback runs inside the frame and can't see variables of this module, so the names and
  // arguments go in as one serialisable value. `evaluate` also waits for a promise that the site
  // returns.
  return frame
    .evaluate(
      ([chain, name, args]) => {
        const { site } = window as unknown as {
          site: Record<string, Record<string, (...args: unknown[]) => unknown>>
        }
        return site[chain]?.[name]?.(...args)
      },
      [chain, name, args as unknown[]] as const,
    )
    .catch(String)
}

/** Waits until the sheet shows these risks and requires the checkbox. */
async function seesRisks(...texts: string[]) {
  for (const text of texts) await ann.get('risks').getByText(text).waitFor()
  expect(await ann.button('Confirm').isDisabled()).toBe(true)
}

async function confirm() {
  await ann.button('Confirm').waitFor()
  // `count` below doesn't wait, so the app must have finished its check before the absence of a
  // checkbox means anything.
  await ann.page.getByText('Checking what').waitFor({ state: 'detached' })
  const checkbox = ann.page.getByRole('checkbox')
  if (await checkbox.count()) await checkbox.click()
  // A double tap must not pay twice. The exact balances that the tests read afterwards would show
  // a second payment.
  await ann.doubleTap('Confirm')
  await ann.confirmDevice()
  await ann.sheetsClosed()
}

/**
 * After the next request that matches `sending`, drops the given number of the node's responses.
 */
async function dropResponses(node: string, sending: RegExp, count = 1) {
  let isSent = false
  let left = count
  await ann.context.route(`**${node}`, async (route) => {
    // The matching request is itself the first to lose its response. With a count of 3, it and the
    // next two requests to this node get a 503, whatever they ask; later ones pass again.
    isSent ||= sending.test(route.request().postData() ?? '')
    if (!isSent || left === 0) return route.fallback()
    left -= 1
    // The request still reaches the node, so the transaction may be accepted while the app only
    // sees a failure. Without this line, the test would cover a lost request instead of a lost
    // response.
    await route.fetch()
    return route.fulfill({ status: 503, json: {} })
  })
}

async function reject() {
  await ann.button('Cancel').click()
  await ann.sheetsClosed()
}

test('a Solana site gets one payment per request, wraps SOL, and cannot hide what it takes', async () => {
  const friend = '7f79ENx115ax4qfMcAmqg6iE3PrCZxxNkHFD3LxVuWp9'
  const signed = callSite('solana', 'signMessage', 'Hello')
  await ann.button('Connect').click()
  await confirm()
  expect(await signed).toBe(true)

  const paid = callSite('solana', 'pay', friend, 5_000_000)
  // 5,000,000 lamports are 0.005 SOL, and the network fee of 5,000 lamports adds 0.000005, so the
  // sheet must show the sum of both.
  await ann.get('balance-changes').filter({ hasText: '-0.005005 SOL' }).waitFor()
  await ann.get('balance-changes').getByLabel(friend).waitFor()
  expect(await ann.page.getByRole('checkbox').count()).toBe(0)
  await dropResponses('/chain/sol', /"sendTransaction"/)
  await confirm()
  expect(await paid).toMatch(/^\w{86,88}$/)

  const wrapped = callSite('solana', 'wrap', 500_000_000)
  await confirm()
  expect(await wrapped).toMatch(/^\w{86,88}$/)
  await expect.poll(() => callSite('solana', 'wrappedBalance'), { timeout: 10_000 }).toBe('0.5')
  // Exactly one payment arrived, in spite of the double tap and the lost response. A second one
  // would make this 10,000,000.
  expect(await callSite('solana', 'balance', friend)).toBe(5_000_000)

  const UNKNOWN_PROGRAM = 'Their program may take more than you see here'
  // With this argument, the request must carry a warning. The same function without it must pass
  // without a checkbox further down.
  const signedTwo = callSite('solana', 'signSwap', 2)
  await seesRisks(UNKNOWN_PROGRAM)
  await reject()
  expect(await signedTwo).toContain('rejected')
  for (const name of ['swap', 'signSwap'] as const) {
    const swapped = callSite('solana', name)
    await ann.get('balance-changes').filter({ hasText: 'SOL' }).waitFor()
    expect(await ann.page.getByRole('checkbox').count()).toBe(0)
    await confirm()
    expect(String(await swapped)).toMatch(/^(\w{86,88}|\d{3})$/)
  }
  const called = callSite('solana', 'call')
  await seesRisks(UNKNOWN_PROGRAM)
  await confirm()
  expect(await called).toMatch(/^\w{86,88}$/)

  const stolen = callSite('solana', 'steal', friend)
  await ann.get('balance-changes').getByText('Unlimited USDC').waitFor()
  await seesRisks(
    'They can take your tokens later',
    'Gives someone else control of your token account',
  )
  await reject()
  expect(await stolen).toContain('rejected')
})

test('a Tron site gets one payment per request, and cannot hide an approval', async () => {
  const friend = 'TJRabPrwbZy45sbavfcjinPJC18kjpRTv8'
  const signed = callSite('tron', 'signMessage', 'Hello')
  await confirm()
  expect(await signed).toBe(true)

  // The site passes the message as hex, and the sheet has to show it as readable text.
  const signedHex = callSite('tron', 'signHex', '48656c6c6f21')
  await ann.get('request-details').getByText('Hello!').waitFor()
  await confirm()
  expect(await signedHex).toBe(true)

  const paid = callSite('tron', 'pay', friend, 1_500_000)
  await confirm()
  expect(await paid).toBe(true)
  const sent = callSite('tron', 'payToken', friend, '2500000')
  // The pattern matches any body that isn't empty, so the first broadcast already loses its
  // response.
  await dropResponses('/chain/tron/wallet/broadcasthex', /./)
  await confirm()
  expect(await sent).toMatch(/^\w{64}$/)
  const balances = () => callSite('tron', 'balances', friend)
  // The balances are compared in the smallest units, so a payment or token transfer that was sent
  // twice would double its number.
  await expect.poll(balances, { timeout: 10_000 }).toEqual([1_500_000, 2_500_000])

  const stolen = callSite('tron', 'steal', friend)
  await seesRisks('Unlimited approval')
  await reject()
  expect(await stolen).toContain('rejected')
})

test('a Sui site can read the result of its transaction, and cannot hide what it takes', async () => {
  const friend = `0x${'7'.repeat(64)}`
  const signed = callSite('sui', 'signMessage', 'Hello')
  await confirm()
  expect(await signed).toBe(true)

  const paid = callSite('sui', 'pay', friend, 700_000_000)
  await confirm()
  expect(await paid).toBe('Transaction')
  const executed = callSite('sui', 'execute', friend, 300_000_000)
  await dropResponses('/chain/sui', /mutation executeTransaction/, 3)
  await confirm()
  expect(await executed).toBe('Success')
  // 700,000,000 from the first payment and 300,000,000 from the second. If the lost responses had
  // led to another transfer, the sum would be higher.
  expect(await callSite('sui', 'balance', friend)).toBe(1_000_000_000)

  const stolen = callSite('sui', 'steal', friend)
  await ann
    .get('request-details')
    .getByText(/^-18\.9\d+ SUI$/)
    .waitFor()
  await reject()
  expect(await stolen).toContain('rejected')
})
