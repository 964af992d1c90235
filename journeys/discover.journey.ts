/*
 * Drives the Discover tab, the token approvals and the WalletConnect screen in a real browser,
 * against one local service. A single phone signs up before the tests and stays in use, so its
 * wallet, favorites and visits carry over from test to test. The first test starts where the
 * sign-up ended; the later ones open the app again first, which drops whatever screen was left
 * showing.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Phone, World } from './harness'

const world = new World()
let phone: Phone
beforeAll(async () => {
  await world.open()
  phone = await world.phone()
  await phone.signUp('ann@example.com')
})
afterAll(() => world.close())

const SEARCH = '/api/consumer/v1/consumer/discover/search'
const field = (label: string) => phone.page.getByLabel(label, { exact: true })

test('what a DApp was allowed to take is listed, and is gone once it was taken back', async () => {
  await phone.get('tab-discover').click()
  await phone.button('Playground').first().click()
  await phone.button('Open anyway').click()
  // The DApp runs in an iframe, so its buttons need this frame locator, while the wallet's own
  // prompts are found on the outer page.
  const dapp = phone.page.frameLocator('iframe[src*="/dapps/"]')
  await dapp.getByRole('button', { name: 'Connect wallet' }).click()
  await phone.button('Connect').click()
  await dapp.getByRole('button', { name: 'Approve all USDC' }).click()
  await phone.page.getByRole('checkbox').click()
  await phone.button('Confirm').click()
  await phone.confirmDevice()
  // The DApp prints the transaction hash, 0x and 64 hex digits. Reloading the app before that
  // could cut off the approval halfway.
  await dapp.getByText(/0x[0-9a-f]{64}/).waitFor()

  await phone.open()
  await phone.get('home-more').click()
  await phone.tap('Approvals')
  await phone.sees('Unlimited USDC')
  // The label holds the full address, 0x plus 40 characters. It is kept because the allowance
  // check below needs the same spender.
  const spender = await phone.page.getByLabel(/^0x\w{40}$/).getAttribute('aria-label')
  await phone.doubleTap('Revoke (approve 0)')
  await phone.confirmDevice()
  await phone.sees('Revocation sent')
  await phone.tap('OK')
  await phone.sees(/^Revocation sent\. Waiting/)
  await phone.page.getByText('Unlimited USDC').waitFor({ state: 'detached', timeout: 20_000 })

  // The chain itself says so too.
  await phone.get('approval-network').click()
  await phone.tap('Ethereum')
  await phone.closed()
  await field('Token contract address').fill('0xA0b86991c6218b36c1d19D4a2e9Eb0cE3606eB48')
  await field('Spender address').fill(spender ?? '')
  await phone.button('Check allowance').click()
  await phone.sees('0 USDC')
  // With an allowance of 0 there is nothing left to revoke.
  expect(await phone.button('Revoke (approve 0)').isDisabled()).toBe(true)
  expect(phone.complaints).toEqual([])
})

test('favorites and recent visits are kept, and a late answer does not replace a newer one', async () => {
  await phone.open()
  await phone.get('tab-discover').click()
  await phone.button('Favorite Uniswap').click()
  const address = field('Search DApps or enter a URL')
  await address.fill(`${world.origin.replace('localhost', '127.0.0.1')}/dapps/sample`)
  await phone.button('Open').click()
  await phone.button('Open anyway').waitFor()
  await phone.open()
  await phone.get('tab-discover').click()
  await phone.button('Favorites only').click()
  await phone.sees('Uniswap')
  // Counted after Uniswap is visible, so an empty list that is still loading can't pass as a
  // filtered one.
  expect(await phone.button('Playground').count()).toBe(0)

  await address.tap()
  await phone.sees('Recently visited')
  await phone.page.getByText(/^127\.0\.0\.1:\d+$/).tap()
  await phone.button('Open anyway').waitFor()

  await phone.open()
  await phone.tap('Search token / contract / URL')
  const box = field('Token / contract / DApp URL')
  await world.dev('fault', { path: SEARCH, delayMs: 2000 })
  // Listening starts before the search is sent, or the answer could be missed. The 2 s delay keeps
  // usdt on its way while usdc is searched.
  const late = phone.page.waitForResponse(/search\?q=usdt/)
  await box.fill('usdt')
  await box.press('Enter')
  await box.fill('usdc')
  await box.press('Enter')
  await phone.sees('USDC')
  await (await late).finished()
  // The late answer has arrived in full by now. This pause gives the app time to render it, if it
  // wrongly would; without it the next check proves nothing.
  await phone.page.waitForTimeout(200)
  expect(await phone.page.getByText('USDT', { exact: true }).isVisible()).toBe(false)
  expect(phone.complaints).toEqual([])
})

test('links that cannot be paired with are answered in plain words', async () => {
  await phone.open()
  await phone.get('home-more').click()
  await phone.tap('WalletConnect')
  const paste = async (text: string) => {
    await phone.page.evaluate((copied) => navigator.clipboard.writeText(copied), text)
    await phone.button('Paste link').click()
  }
  await paste('https://example.com')
  await phone.sees('Not a WalletConnect link')
  await phone.tap('OK')
  // Well-formed apart from its upper-case scheme, so it has to pass the link check and fail later,
  // with a different message.
  await paste(`WC:${'a'.repeat(64)}@2?relay-protocol=irn&symKey=${'b'.repeat(64)}`)
  await phone.sees(/^WalletConnect is not set up in this version/)
})
