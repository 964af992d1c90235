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
  const opened = world.open()
  await build({ configFile: false, logLevel: 'error', root, build: output })
  await opened
  server = await openTestSite(folder, world.origin)
  ann = await world.phone()
  await ann.signUp('ann@example.com')
  await ann.get('tab-discover').click()
  await ann.page.getByLabel('Search DApps or enter a URL', { exact: true }).fill(server.url)
  await ann.button('Open').click()
  await ann.button('Open anyway').click()
  await ann.page.frameLocator(`iframe[src="${server.url}"]`).getByText('Ready').waitFor()
  frame = ann.page.frame({ url: server.url }) as Frame
})
afterAll(async () => {
  server?.close()
  await world.close()
  rmSync(folder, { recursive: true, force: true })
})

type Calls<Chain extends keyof typeof Site> = (typeof Site)[Chain]

/** Has the site do something; a failure is its answer, too. */
function ask<Chain extends keyof typeof Site, Name extends keyof Calls<Chain> & string>(
  chain: Chain,
  name: Name,
  ...given: Calls<Chain>[Name] extends (...args: infer Args) => unknown ? Args : never
): Promise<unknown> {
  return frame
    .evaluate(
      ([chain, name, given]) => {
        const { site } = window as unknown as {
          site: Record<string, Record<string, (...args: unknown[]) => unknown>>
        }
        return site[chain]?.[name]?.(...given)
      },
      [chain, name, given as unknown[]] as const,
    )
    .catch(String)
}

/** The sheet says all this in red, above the tick. */
async function warns(...texts: string[]) {
  for (const text of texts) await ann.get('risks').getByText(text).waitFor()
  expect(await ann.button('Confirm').isDisabled()).toBe(true)
}

async function confirm() {
  await ann.button('Confirm').waitFor()
  await ann.page.getByText('Checking what').waitFor({ state: 'detached' })
  const tick = ann.page.getByRole('checkbox')
  if (await tick.count()) await tick.click()
  await ann.doubleTap('Confirm')
  await ann.confirmDevice()
  await ann.closed()
}

/** From the next payment on, so many answers of a node get lost after it has done what it was asked. */
async function loseAnswers(node: string, sending: RegExp, count = 1) {
  let isSent = false
  let left = count
  await ann.context.route(`**${node}`, async (route) => {
    isSent ||= sending.test(route.request().postData() ?? '')
    if (!isSent || left === 0) return route.fallback()
    left -= 1
    await route.fetch()
    return route.fulfill({ status: 503, json: {} })
  })
}

async function refuse() {
  await ann.button('Cancel').click()
  await ann.closed()
}

test('a Solana site pays once, wraps coins, and cannot hide what it would take', async () => {
  const friend = '7f79ENx115ax4qfMcAmqg6iE3PrCZxxNkHFD3LxVuWp9'
  const signed = ask('solana', 'signMessage', 'Hello')
  await ann.button('Connect').click()
  await confirm()
  expect(await signed).toBe(true)

  const paid = ask('solana', 'pay', friend, 5_000_000)
  await ann.get('balance-changes').filter({ hasText: '-0.005005 SOL' }).waitFor()
  await ann.get('balance-changes').getByLabel(friend).waitFor()
  expect(await ann.page.getByRole('checkbox').count()).toBe(0)
  await loseAnswers('/chain/sol', /"sendTransaction"/)
  await confirm()
  expect(await paid).toMatch(/^\w{86,88}$/)

  const wrapped = ask('solana', 'wrap', 500_000_000)
  await confirm()
  expect(await wrapped).toMatch(/^\w{86,88}$/)
  await expect.poll(() => ask('solana', 'wrapped'), { timeout: 10_000 }).toBe('0.5')
  expect(await ask('solana', 'balance', friend)).toBe(5_000_000)

  const MORE = 'Their program may take more than you see here'
  const signedTwo = ask('solana', 'signSwap', 2)
  await warns(MORE)
  await refuse()
  expect(await signedTwo).toContain('rejected')
  for (const name of ['swap', 'signSwap'] as const) {
    const swapped = ask('solana', name)
    await ann.get('balance-changes').filter({ hasText: 'SOL' }).waitFor()
    expect(await ann.page.getByRole('checkbox').count()).toBe(0)
    await confirm()
    expect(String(await swapped)).toMatch(/^(\w{86,88}|\d{3})$/)
  }
  const called = ask('solana', 'call')
  await warns(MORE)
  await confirm()
  expect(await called).toMatch(/^\w{86,88}$/)

  const stolen = ask('solana', 'steal', friend)
  await ann.get('balance-changes').getByText('Unlimited USDC').waitFor()
  await warns('They can take your tokens later', 'Gives someone else control of your token account')
  await refuse()
  expect(await stolen).toContain('rejected')
})

test('a Tron site pays coins and tokens once, and cannot hide an approval', async () => {
  const friend = 'TJRabPrwbZy45sbavfcjinPJC18kjpRTv8'
  const signed = ask('tron', 'signMessage', 'Hello')
  await confirm()
  expect(await signed).toBe(true)

  const old = ask('tron', 'signHex', '48656c6c6f21')
  await ann.get('request-details').getByText('Hello!').waitFor()
  await confirm()
  expect(await old).toBe(true)

  const paid = ask('tron', 'pay', friend, 1_500_000)
  await confirm()
  expect(await paid).toBe(true)
  const sent = ask('tron', 'payToken', friend, '2500000')
  await loseAnswers('/chain/tron/wallet/broadcasthex', /./)
  await confirm()
  expect(await sent).toMatch(/^\w{64}$/)
  const balances = () => ask('tron', 'balances', friend)
  await expect.poll(balances, { timeout: 10_000 }).toEqual([1_500_000, 2_500_000])

  const stolen = ask('tron', 'steal', friend)
  await warns('Unlimited approval')
  await refuse()
  expect(await stolen).toContain('rejected')
})

test('a Sui site reads the outcome of what it had executed, and cannot hide what it would take', async () => {
  const friend = `0x${'7'.repeat(64)}`
  const signed = ask('sui', 'signMessage', 'Hello')
  await confirm()
  expect(await signed).toBe(true)

  const paid = ask('sui', 'pay', friend, 700_000_000)
  await confirm()
  expect(await paid).toBe('Transaction')
  const executed = ask('sui', 'execute', friend, 300_000_000)
  await loseAnswers('/chain/sui', /mutation executeTransaction/, 3)
  await confirm()
  expect(await executed).toBe('Success')
  expect(await ask('sui', 'balance', friend)).toBe(1_000_000_000)

  const stolen = ask('sui', 'steal', friend)
  await ann
    .get('request-details')
    .getByText(/^-18\.9\d+ SUI$/)
    .waitFor()
  await refuse()
  expect(await stolen).toContain('rejected')
})
