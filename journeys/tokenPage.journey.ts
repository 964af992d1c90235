/*
 * Checks the token page of ETH on one phone: its statistics, its chart and a sale, and then the
 * way to another token through the search. The page opened before the first test stays open for
 * the next ones, so their order matters.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Phone, World } from './harness'

const world = new World()
let ann: Phone

beforeAll(async () => {
  await world.openWithAccounts()
  ann = await world.phoneOf('ann', { contractOnly: true })
  await ann.sees('XRP') // the prices are below the holdings, which also contain ETH
  await ann.tap('ETH')
})
afterAll(() => world.close())

/**
 * Drops everything but digits and points: "$2,345.60" becomes 2345.6. A missing text becomes 0,
 * which fails the comparison with the price.
 */
const parseNumber = (text = '') => Number(text.replace(/[^\d.]/g, ''))
const legend = () => ann.get('chart-legend').innerText()

test('the page shows all statistics of the last 24 hours', async () => {
  await ann.sees('24h high')
  // Counts the placeholders once, after the label has appeared. Hidden elements are left out, as
  // they may belong to other screens.
  expect(await ann.page.getByText('--', { exact: true }).filter({ visible: true }).count()).toBe(0)
})

test('the chart ends at the current price and shows the interval selected last', async () => {
  const price = parseNumber(await ann.get('token-price').innerText())
  // Reads the close without decimals: "C 2,345.67" gives 2345.
  const close = parseNumber((await legend()).match(/C [\d,]+/)?.[0])
  // Allows a difference of less than 0.5 percent: for a price of 2,000, the close must be between
  // 1,990 and 2,010.
  expect(close / price).toBeCloseTo(1, 2) // not equal, because they load one after the other

  // The yearly candles arrive after the hourly ones, which were requested later.
  await world.dev('fault', {
    path: '/api/consumer/v1/consumer/discover/crypto-candles',
    hold: true,
  })
  const late = ann.page.waitForResponse(/tf=1Y/)
  const before = await legend()
  await ann.tap('1Y')
  await ann.tap('1H')
  // The hourly candles have to be on the chart before the yearly ones are released, otherwise the
  // order under test wouldn't occur.
  await expect.poll(legend).not.toBe(before)
  const hourly = await legend()
  await world.release()
  await (await late).finished()
  // Nothing signals that a response was ignored, so this gives the page time to draw it by
  // mistake.
  await ann.page.waitForTimeout(200)
  expect(await legend()).toBe(hourly)
})

test('selling a coin from its page swaps it to stablecoins once', async () => {
  await ann.button('Sell').click()
  await world.dev('set', { key: 'gasAnswer', value: { ok: false } })
  await ann.get('order-amount').fill('0.5')
  await ann.sees(/^Leave about 0\.\d+ ETH for the network fee/)
  // Ends the state that asked for a fee reserve, so the sale below can go through.
  await world.dev('set', { key: 'gasAnswer', value: {} })
  await ann.get('order-amount').fill('0.1')
  await ann.sees('Free') // like on the Trade tab
  await ann.button('Sell ETH').and(ann.page.locator(':enabled')).waitFor()
  await ann.doubleTap('Sell ETH')
  await ann.confirmDevice()
  await ann.get('bridge-done').waitFor()
  await ann.button('Done').click()
  await ann.page.goBack()
  await ann.get('tab-assets').click()
  // New wallets hold 6 ETH on all chains together.
  const ethBalance = async () => (await ann.get('holding-ETH').innerText()).split('\n').at(-1)
  // 6 − 0.1 = 5.9. If the double tap sold twice, 5.8 would remain.
  await expect.poll(ethBalance, { timeout: 15_000 }).toBe('5.9 ETH')
  expect(ann.errors).toEqual([])
})

test('a search result opens its token page', async () => {
  await ann.get('tab-home').click()
  await ann.tap('Search token / contract / URL')
  await ann.page.getByPlaceholder('Token / contract / DApp URL').fill('usdt')
  await ann.page.keyboard.press('Enter')
  await ann.page.getByRole('button', { name: /^USDT/ }).first().click()
  await ann.sees('24h volume')
  await expect.poll(() => ann.get('token-price').innerText()).toMatch(/^\$(1|0\.99)/)
  await ann.sees('Open source')
})
