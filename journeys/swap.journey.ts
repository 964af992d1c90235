/*
 * Operates the swap screen of one phone, from choosing tokens to the changed balances and the
 * history. The tests share this phone and run in order, so tokens, balances and finished swaps
 * carry over from one to the next. Faults set through world.dev make single requests fail or wait.
 * Amounts that depend on prices are checked as ranges.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Phone, World } from './harness'

const world = new World()
let ann: Phone

/** The button also shows a countdown. */
const CONFIRM = /^Confirm swap \(Face ID\)/

beforeAll(async () => {
  await world.openWithAccounts()
  ann = await world.phoneOf('ann', { contractOnly: true })
  await ann.get('tab-trade').click()
  await ann.get('swap-pay-token').filter({ hasText: 'ETH' }).waitFor()
})
afterAll(() => world.close())

/**
 * Picks the network before the symbol, because USDT, for example, is used on both BNB Chain and
 * Tron. The symbol is searched only in the dialog, as the form behind it can show the same text.
 */
async function choose(side: 'pay' | 'receive', network: string, symbol: string) {
  await ann.get(`swap-${side}-token`).click()
  await ann.page.getByRole('radio', { name: network, exact: true }).click()
  await ann.page.getByRole('dialog').getByText(symbol, { exact: true }).click()
  await ann.sheetsClosed()
}

/**
 * Presses the keys of the screen's keypad and adds to what is already there: after "0.1", typing
 * "5" twice gives 0.15 and then 0.155.
 */
const type = async (amount: string) => {
  for (const key of amount) await ann.button(key).click()
}

/**
 * Returns the text of this moment. Values that arrive later need expect.poll around it.
 */
const shown = (id: string) => ann.get(id).innerText()

async function confirm() {
  await ann.button('Preview').click()
  await ann.doubleTap(CONFIRM)
}

async function retry() {
  // The confirmation is still sliding out.
  await ann.button(CONFIRM).waitFor({ state: 'detached' })
  await ann.button('Retry').click()
  await ann.doubleTap(CONFIRM)
}

test('approving and swapping a token takes one authentication, and cancelling it keeps the amount', async () => {
  await choose('pay', 'BNB Chain', 'USDT')
  await choose('receive', 'BNB Chain', 'BNB')
  await type('50')
  await confirm()
  await ann.sees('Allow the exchange to use this coin first (Face ID)…')
  // Cancels the approval, not the swap itself. The retry below types no amount, so it depends on
  // the 50 still being there.
  await ann.get('device-auth-cancel').click()
  expect(await shown('swap-failure')).toBe('You cancelled this')

  await retry()
  await ann.confirmDevice()
  await ann.sees('Approved. Waiting for confirmation (about 30s)…')
  await ann.button('Continue in the background').click()
  // Opening the preview again has to lead back to the running swap, which the same waiting text
  // shows.
  await ann.button('Preview').click()
  await ann.sees('Approved. Waiting for confirmation (about 30s)…')
  await ann.get('bridge-hash').waitFor()

  await ann.button('Back').click()
  expect(await shown('swap-pay-amount')).toBe('0')
  // Paying 50 leaves 150 of 200 USDT. The balance follows the finished swap with a delay, hence
  // the polling.
  await expect.poll(() => shown('swap-pay-balance'), { timeout: 15_000 }).toBe('Balance 150')
  expect(await shown('swap-receive-balance')).toMatch(/^Balance 1\.0[6-9]/)
  expect(ann.errors).toEqual([])
})

test('late quotes are ignored, a failed request can be repeated, and a cross-chain swap arrives', async () => {
  await choose('pay', 'Base', 'ETH')
  await choose('receive', 'Solana', 'USDC')
  await world.dev('fault', { path: '/api/swap/quote', status: 502 })
  await type('0.1')
  // Nothing is pressed after the 502, so the app has to get this quote by itself.
  await expect.poll(() => shown('swap-receive-amount')).toMatch(/^[23]\d\d\./)

  // The quote for 0.15 arrives after the user has typed 0.155.
  await world.dev('fault', { path: '/api/swap/quote', hold: true })
  // Starts listening before the key is pressed, and keeps the request so that its late response
  // can be awaited below.
  const quoteRequest = ann.page.waitForRequest((request) => request.url().endsWith('/swap/quote'))
  await type('5')
  const late = await quoteRequest
  // Makes the quote for 0.155 fail, so the amount is 0. If the held quote for 0.15 were still
  // accepted, it would replace that 0.
  await world.dev('fault', { path: '/api/swap/quote', status: 500 })
  await type('5')
  await ann.sees("Couldn't get a quote")
  await ann.button('OK').click()
  await world.release()
  await late.response()
  expect(await shown('swap-receive-amount')).toBe('0')
  await ann.button('Retry').click()
  await expect.poll(() => shown('swap-receive-amount')).toMatch(/^[4-6]\d\d\./)

  await world.dev('fault', { path: '/api/swap/build', status: 500, after: true })
  await ann.button('Preview').click()
  await ann.sees(/^We're busy/)
  await ann.button('OK').click()
  // Presses "Preview" again, which repeats the failed request with the same amount.
  await confirm()
  await ann.confirmDevice()
  await ann.get('bridge-running').waitFor()
  await ann.get('bridge-done').waitFor()
  expect(await ann.get('bridge-hash').innerText()).toMatch(/^\w{10}…\w{8}$/)
  await ann.button('Back').click()
  // The range covers the USDC held before plus the 400 to 699 just quoted.
  await expect.poll(() => shown('swap-receive-balance')).toMatch(/^Balance [6-8]\d\d\./)
  // Paying 0.155 out of about 0.5 ETH leaves 0.34….
  expect(await shown('swap-pay-balance')).toMatch(/^Balance 0\.34/)
})

test('a pair without a route suggests an external exchange', async () => {
  await choose('pay', 'Tron', 'TRX')
  await choose('receive', 'Tron', 'USDT')
  await ann.button('25%').click()
  await ann.sees(/^You can't swap this token here right now\. .* trade it on SunSwap\.$/)
  await ann.button('Cancel').click()
  await ann.button('Retry').waitFor()
})

test('a shortcut on the home screen opens its tab every time', async () => {
  const openPerps = async () => {
    await ann.get('tab-home').click()
    await ann.get('home-dex').click()
    await expect.poll(() => ann.get('trade-perp').getAttribute('aria-selected')).toBe('true')
  }
  await openPerps()
  await ann.get('trade-swap').click()
  await ann.get('swap-pay-token').filter({ hasText: 'ETH' }).waitFor()
  // The second call comes after a manual change to the swap tab. A shortcut that works only on the
  // first opening would fail here.
  await openPerps()
})

test('the history shows a refunded bridge as failed', async () => {
  const refunded = { status: 'done', substatus: 'REFUNDED' }
  // The status says "done", so only the substatus tells that the money went back. The history
  // entry comes from the cross-chain swap above, which has to run first.
  await ann.page.route('**/api/swap/status*', (route) => route.fulfill({ json: refunded }))
  await ann.get('tab-assets').click()
  await ann.button('History').click()
  await ann.tap('Bridge ETH')
  await ann.sees('Bridge failed')
})
