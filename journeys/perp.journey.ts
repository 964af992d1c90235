/*
 * Trades perpetuals on one phone: opens an account, tops it up, places and closes orders, and lets
 * responses arrive late or not at all. The tests build on each other in their order, as the
 * position opened in the second is enlarged and closed in the last. Tests that switch to SOL go
 * back to BTC at the end, because `sellAtMarket` and the position checks expect that market.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Phone, World } from './harness'

const world = new World()
const api = '/exchange/v1'
let ann: Phone

beforeAll(async () => {
  await world.openWithAccounts()
  ann = await world.phoneOf('ann')
  await ann.get('tab-trade').click()
  await ann.get('trade-perp').click()
})
afterAll(() => world.close())

const bookText = () => ann.get('perp-book').innerText()

async function dismissAlert(title: string) {
  await ann.sees(title)
  await ann.tap('OK')
  await ann.sheetsClosed()
}

async function chooseMarketOrders() {
  // The button carries the current order type as its label, so this works only while the form is
  // set to limit orders.
  await ann.button('Limit').click()
  await ann.tap('Market')
  await ann.sheetsClosed()
}

async function sellAtMarket(qty: string) {
  await ann.get('perp-qty').fill(qty)
  await ann.button('Short BTC').click()
  await ann.sees(`${Number(qty)} BTC`)
  await ann.doubleTap('Confirm order (Face ID)')
}

test('a late order book of another market is ignored', async () => {
  // The tests tell the books apart by the format of their prices: BTC has a thousands separator,
  // as in 60,000, while SOL has three digits and decimals, as in 150.2.
  await expect.poll(bookText).toMatch(/\d,\d{3}/)
  await world.dev('fault', { path: `${api}/depth/BTC`, hold: true })
  // Starts listening before the request is awaited, so the response can't slip through between the
  // two. The market is switched only once a request for BTC is on its way.
  const late = ann.page.waitForResponse(/depth\/BTC/)
  await ann.page.waitForRequest(/depth\/BTC/)
  await ann.get('perp-market').click()
  await ann.get('perp-market-SOL').click()
  await expect.poll(bookText).toMatch(/\n\d{3}\.\d/)
  await world.release()
  // A response counts as received when its headers are there. `finished` waits for the body too,
  // without which the next check could run before the late book reaches the app.
  await (await late).finished()
  expect(await bookText()).not.toMatch(/\d,\d{3}/)
  await ann.sheetsClosed()
  await ann.get('perp-market').click()
  await ann.get('perp-market-BTC').click()
  await ann.sheetsClosed()
})

test('a deposit arrives as margin, and one confirmation opens one position', async () => {
  await ann.button('Open a perps account').click()
  await ann.button('Confirm').click()
  await ann.confirmDevice()
  await ann.sees('No open positions')
  await ann.sheetsClosed()

  await ann.button('Account').click()
  await ann.button('Top up').click()
  await ann.get('funding-amount').fill('150')
  // The button can be visible but disabled at first, and the double tap should reach it only when
  // it works.
  await ann.button('Confirm top-up').and(ann.page.locator(':enabled')).waitFor()
  await ann.doubleTap('Confirm top-up')
  await ann.confirmDevice()
  await dismissAlert('Top-up sent')
  await ann.sees('150 USDC')

  await chooseMarketOrders()
  await sellAtMarket('0.002')
  await dismissAlert('Order placed')
  const position = ann.get('position-BTC')
  await position.waitFor()
  // The line breaks make the size match as a whole line. If the double tap had opened two orders,
  // it would read 0.004.
  expect(await position.innerText()).toMatch(/Short 5x[\s\S]*\n0\.002\n/)
})

test('the leverage is limited to what the exchange allows the account', async () => {
  const previews = '**/order-preview*'
  await ann.page.route(previews, async (route) => {
    const response = await route.fetch()
    // Changes only the limit in the exchange's real answer, so a leverage of 3x on the screen can
    // come from nothing else in the preview.
    await route.fulfill({ response, json: { ...(await response.json()), maxLeverage: 3 } })
  })
  await ann.get('perp-market').click()
  await ann.get('perp-market-SOL').click()
  await ann.sheetsClosed()
  await ann.sees('3x')
  // The route has to go before the market changes, because the next preview must bring back the
  // real limit and with it 5x.
  await ann.page.unroute(previews)
  await ann.get('perp-market').click()
  await ann.get('perp-market-BTC').click()
  await ann.sheetsClosed()
  await ann.sees('5x')
})

test('an order without enough margin keeps its amount during the top-up and the swap for it', async () => {
  await ann.get('perp-market').click()
  await ann.get('perp-market-SOL').click()
  await ann.sheetsClosed()
  await ann.button('Market').first().click() // opens the page with the chart
  await ann.button('Trade perps').click()
  await ann.get('contract-qty').fill('99999')
  await ann.button('Long SOL').click()
  await ann.sees('Not enough margin for this amount')
  await ann.button('Top up').click()
  await ann.get('funding-amount').fill('5000')
  await ann.button('Swap to USDC').click()
  await ann.get('swap-receive-token').filter({ hasText: 'USDC' }).waitFor()
  await ann.get('trade-perp').click()
  await ann.get('perp-market').filter({ hasText: 'SOL' }).waitFor()
  // The amount was typed on the page with the chart but is read from the trading form, so it must
  // have survived the top-up, the swap and the change of page.
  expect(await ann.get('perp-qty').inputValue()).toBe('99999')
  await ann.get('perp-market').click()
  await ann.get('perp-market-BTC').click()
  await ann.sheetsClosed()
})

test('an order whose response is lost is confirmed, and repeating it places a second one', async () => {
  const dropResponse = (fault: object = {}) =>
    world.dev('fault', { method: 'POST', path: `${api}/order`, status: 504, after: true, ...fault })
  const position = ann.get('position-BTC')
  // Empties the phone's own array in place, so that the check at the end covers only errors from
  // this test.
  ann.errors.length = 0 // some markets have no picture
  await chooseMarketOrders()
  await dropResponse()
  await ann.page.getByRole('checkbox', { name: 'TP / SL' }).click()
  await ann.page.getByLabel('Stop loss').fill('250000')
  await sellAtMarket('0.001')
  await dismissAlert('Order placed')
  // 0.002 from the earlier test plus 0.001. A repeated order after the lost response would make it
  // 0.004 already here.
  await expect.poll(() => position.innerText()).toMatch(/\n0\.003\n[\s\S]*\n250,000\n/)
  // The same order again is a new wish of the user and must add another 0.001, even though its
  // content equals the last one.
  await sellAtMarket('0.001')
  await dismissAlert('Order placed')
  await expect.poll(() => position.innerText()).toMatch(/\n0\.004\n/)
  await world.dev('fault', { path: `${api}/twaps/me`, status: 500, times: 9 })
  await ann.get('trade-swap').click()
  await ann.get('trade-perp').click()
  await position.waitFor() // one list that fails to load doesn't hide the others

  await dropResponse()
  await ann.get('close-BTC').click()
  await ann.tap('50%')
  await ann.doubleTap('Close position')
  await dismissAlert('Closing your position')
  // Half of 0.004 is closed once, in spite of the lost response, and the stop loss stays on the
  // rest. Closing the same amount twice would leave no position.
  await expect.poll(() => position.innerText()).toMatch(/\n0\.002\n[\s\S]*\n250,000\n/)
  await ann.get('close-BTC').click()
  await ann.doubleTap('Close position')
  await dismissAlert('Closing your position')
  await ann.sees('No open positions')
  // The faults set above cause errors with 500 and 504, which are expected. Any other error fails
  // the test.
  expect(ann.errors.filter((text) => !/50[04]/.test(text))).toEqual([])
})
