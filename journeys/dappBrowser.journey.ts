import { type Hex, recoverMessageAddress } from 'viem'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Phone, World } from './harness'

const world = new World()
let ann: Phone

beforeAll(async () => {
  await world.open()
  ann = await world.phone()
  await ann.signUp('ann@example.com')
  await ann.get('tab-discover').click()
  await ann.tap('Playground')
  await ann.tap('Open anyway')
})
afterAll(() => world.close())

/** The page of the tab that shows. */
const site = () =>
  ann.page.locator(':not([aria-hidden="true"]) > iframe[title*="/dapps/"]').contentFrame()
const result = () => site().locator('#result')

/** Taps a button of the page and answers what the page got in the end. */
async function ask(button: string, answer: () => Promise<void>) {
  await site().getByRole('button', { name: button, exact: true }).click()
  await answer()
  await ann.closed()
  await result().filter({ hasNotText: 'Waiting' }).waitFor()
  return (await result().textContent()) ?? ''
}

async function confirm() {
  await ann.button('Confirm').click()
  await ann.confirmDevice()
}

/** In whole coins. */
async function balanceOf(address: string, chain: string) {
  const answer = await fetch(`${world.origin}/chain/evm/${chain}`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({
      jsonrpc: '2.0',
      id: 1,
      method: 'eth_getBalance',
      params: [address, 'latest'],
    }),
  })
  return Number((await answer.json()).result) / 1e18
}

test('a site sees the wallet once the user allows it, and gets true signatures and refusals', async () => {
  await ask('Connect wallet', () => ann.button('Reject').click())
  await site().getByText('No wallet connected').waitFor()
  const account = await ask('Connect wallet', () => ann.button('Connect').click())

  const signature = (await ask('Message', confirm)) as Hex
  const message = 'Hello from the playground'
  expect(await recoverMessageAddress({ message, signature })).toBe(account)
  expect(await ask('Typed order', () => ann.button('Cancel').click())).toMatch(/^The user/)
})

test('a payment goes out on the network that the site switched to', async () => {
  const jar = '0x7c0FFEE7A5b1E55ed7199A11dE5e1fa57c0FfEe7'
  await ask('BNB Chain', async () => {})
  expect(await ask('Tip 0.001', confirm)).toMatch(/^0x\w{64}$/)
  await expect.poll(() => balanceOf(jar, 'BSC'), { timeout: 15_000 }).toBe(0.001)
  expect(await balanceOf(jar, 'ETH')).toBe(0)

  await ann.get('browser-chain').click()
  await ann.tap('Base')
  await site().locator('button[aria-pressed="true"]', { hasText: 'Base' }).waitFor()
})

test('what a page asks for behind another tab waits until the user sees the page', async () => {
  const address = ann.get('browser-address')
  const first = site()
  await first.getByText('Another page').click()
  await expect.poll(() => address.inputValue()).toContain('?page=2')
  await first.getByText('Another tab').click()
  await expect.poll(() => address.inputValue()).toContain('?tab=new')

  const hidden = ann.page.frames().find((frame) => frame.url().includes('page=2'))
  await hidden?.getByRole('button', { name: 'Solana' }).dispatchEvent('click')
  await site().getByText('Ethereum').first().waitFor()
  expect(await ann.button('Confirm').count()).toBe(0)

  await ann.get('browser-menu').click()
  await ann.tap('Tabs')
  await ann.page.getByRole('button', { name: /^127/ }).first().click()
  await confirm()
  await result().filter({ hasText: /==$/ }).waitFor()

  await ann.button('Back').click()
  await expect.poll(() => address.inputValue()).toMatch(/sample$/)
})

test('tabs outlast the visit, and a site that was disconnected no longer sees the wallet', async () => {
  await ann.button('Back').click()
  await ann.tap('Playground')
  await site().getByText('0x').first().waitFor()
  await ann.get('browser-menu').click()
  await ann.tap('Disconnect')
  await site().getByText('No wallet connected').waitFor()
  expect(ann.complaints).toEqual([])
})
