/*
 * Checks what the app shows for Ethereum payments that the node rejects, leaves unanswered or
 * accepts without broadcasting, and for a record without a payment. `mockNode` decides the node's
 * behaviour and must be set before `pay`, which ends at the device's confirmation, because the
 * outcome differs by test. The tests share one phone and its history, so each payment has an
 * amount of its own, by which `row` finds it.
 */
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import { getSession } from './getSession'
import { type Phone, World } from './harness'

const world = new World()
let ann: Phone
const stranger = '0x1111111111111111111111111111111111111111'
const otherStranger = stranger.replaceAll('1', '4')

beforeAll(async () => {
  await world.openWithAccounts()
  ann = await world.phoneOf('ann')
})
afterAll(() => world.close())
// Without this, the mock of one test would answer the node requests of the next. Handlers that are
// still running are not waited for, and their errors are ignored.
afterEach(() => ann.context.unrouteAll({ behavior: 'ignoreErrors' }))

/**
 * Mocks the responses of the Ethereum node. Requests for which `respond` returns nothing reach the
 * real one.
 */
const mockNode = (respond: (method: string) => object | 'nothing' | undefined) =>
  ann.context.route('**/chain/evm/ETH', async (route) => {
    // A request without a body yields no method and so normally goes on to the real node.
    const { method } = JSON.parse(route.request().postData() ?? '{}')
    const response = respond(method)
    // Aborting looks like a broken connection, which tells the app nothing about the fate of its
    // transaction. An answer of `{ result: null }` is still an object and gets sent; only
    // undefined passes the request on.
    if (response === 'nothing') await route.abort()
    else if (response) await route.fulfill({ json: { jsonrpc: '2.0', id: 1, ...response } })
    else await route.fallback()
  })

async function pay(amount: string, to = stranger) {
  // Reloads the app, so each payment starts from the home screen whatever the test before left
  // open.
  await ann.open()
  await ann.get('home-send').click()
  await ann.fillTransfer({ network: 'Ethereum', token: 'ETH', to, amount })
  await ann.get('send-fee').waitFor()
  await ann.button('Review transfer').click()
  await ann.get('confirm-to').waitFor()
  await ann.button('Confirm with Face ID').click()
  await ann.confirmDevice()
}

/**
 * Other pages can stay in the document while hidden, so only visible rows count. The sign is a
 * true minus, not a hyphen; with a hyphen, nothing would match.
 */
const row = (amount: string) =>
  ann.page.getByTestId('history-row').filter({ visible: true, hasText: `−${amount} ETH` })

/** Expects this status in the history and on the coin's page. */
async function expectState(amount: string, state: string) {
  await ann.get('tab-assets').click()
  await ann.get('assets-history').click()
  await row(amount).filter({ hasText: state }).waitFor()
  // `count` doesn't wait, so it comes after the row has appeared. It catches a payment that is
  // listed twice.
  expect(await row(amount).count()).toBe(1)
  await ann.page.goBack()
  await ann.get('holding-ETH').click()
  await row(amount).filter({ hasText: state }).waitFor()
  await row(amount).scrollIntoViewIfNeeded()
}

test('a rejected payment shows as rejected in all lists', async () => {
  await mockNode((method) => {
    if (method === 'eth_sendRawTransaction') {
      return { error: { message: 'insufficient funds for gas * price + value' } }
    }
    // The node also denies knowing the transaction, so the app can't find it there and take it for
    // pending.
    return method === 'eth_getTransactionByHash' ? { result: null } : undefined
  })
  await pay('0.011')
  await ann.sees("You don't have enough for this")
  await ann.open()
  await expectState('0.011', 'Rejected')
})

test('after an interruption, a pending payment is reported once and shows as confirming', async () => {
  let isSigned = () => {}
  const signed = new Promise<void>((resolve) => {
    isSigned = resolve
  })
  await mockNode((method) => {
    if (method !== 'eth_sendRawTransaction') return undefined
    isSigned()
    return 'nothing'
  })
  await pay('0.012')
  // The reload below must not come before the transaction has left the app, or there would be no
  // pending payment to report.
  await signed
  await ann.open()
  await ann.sees(/0\.012 ETH/)
  await ann.button('Got it').click()
  await expectState('0.012', 'Confirming')
  await ann.page.waitForTimeout(2000) // the key page learns the status soon after it starts
  await ann.open()
  await ann.page.waitForTimeout(3000)
  // The payment was already reported after the first reload, so the second one must stay silent.
  // The pause before gives a repeated alert time to appear.
  expect(await ann.page.getByTestId('alert').count()).toBe(0)
})

test('a stuck payment is replaced by one with a higher fee, and paid once', async () => {
  // The node accepts the transaction but doesn't broadcast it.
  await mockNode((method) =>
    method === 'eth_sendRawTransaction' ? { result: `0x${'ab'.repeat(32)}` } : undefined,
  )
  await pay('0.013', otherStranger)
  await ann.get('tx-pending').waitFor()
  // From here on, the real node answers. With the mock in place, the replacement would get stuck
  // as well.
  await ann.context.unrouteAll()
  await ann.page.waitForTimeout(2000) // as above: until then, a reload counts as an interruption

  await ann.open()
  await ann.get('home-send').click()
  await ann.fillTransfer({ network: 'Ethereum', token: 'ETH', to: otherStranger, amount: '0.013' })
  await ann.get('send-fee').waitFor()
  await ann.button('Review transfer').click()
  await ann.get('send-acknowledge').waitFor()
  await ann.tap('Replace the first one')
  // Confirming is only right once the choice has been taken over, which the disappearing notice
  // shows.
  await ann.get('send-acknowledge').waitFor({ state: 'detached' })
  await ann.button('Confirm with Face ID').click()
  await ann.confirmDevice()
  await ann.get('tx-confirmed').waitFor()
  await ann.sees('Save as contact')
  await ann.open()
  await ann.get('tab-assets').click()
  await ann.get('assets-history').click()
  await row('0.013').first().waitFor()
  // The replacement takes the place of the stuck payment in the history. Two rows, or one still
  // confirming, would look like two payments to the user.
  expect(await row('0.013').count()).toBe(1)
  expect(await row('0.013').filter({ hasText: 'Confirming' }).count()).toBe(0)
})

test("the app doesn't offer to save the recipient of a payment that an attacker has recorded", async () => {
  const { callApi } = await getSession(ann)
  const { addresses } = await callApi('rp/v1/rp/me/addresses')
  // Writes only a record to the service, and the test sends no transaction for it. The app must
  // therefore not treat the recipient as someone the user has paid.
  await callApi('consumer/v1/consumer/tx/record', {
    chain: 'ETH',
    txHash: `0x${'cd'.repeat(32)}`,
    fromAddress: addresses[0],
    toAddress: stranger.replaceAll('1', '7'),
    tokenSymbol: 'ETH',
    amountRaw: '0.014',
  })
  await ann.open()
  await ann.get('tab-assets').click()
  await ann.get('assets-history').click()
  await row('0.014').click()
  await ann.get('tx-pending').waitFor()
  // An absence can't be awaited, so the offer gets a second in which it could appear.
  await ann.page.waitForTimeout(1000)
  expect(await ann.page.getByText('Save as contact').count()).toBe(0)
})
