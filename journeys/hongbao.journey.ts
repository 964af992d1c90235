import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Phone, World } from './harness'

const world = new World()
let ann: Phone
let bob: Phone

beforeAll(async () => {
  await world.openWithAccounts()
  ann = await world.phoneOf('ann', { contractOnly: true })
  bob = await world.phoneOf('bob')
})
afterAll(() => world.close())

/** Fills in a campaign and opens its confirmation. */
async function compose() {
  await ann.get('home-more').click()
  await ann.get('more-hongbao').click()
  await ann.sheetsClosed() // a sheet that is sliding out still has the focus
  await ann.get('campaign-total').fill('12')
  await ann.get('campaign-slots').fill('1')
  await ann.button('Send red packet').click()
  await ann.button('Confirm & Sign').waitFor()
}

test('a friend claims a campaign through its link, although reporting its payment failed', async () => {
  await compose()
  await ann.button('Confirm & Sign').click()
  await ann.get('device-auth-cancel').click()
  // Retrying continues with the same campaign, even after a restart. The campaign starts even if
  // the app never reports its payment.
  await ann.page.reload()
  await compose()
  const requests = { method: 'POST', path: '/api/consumer/v1/consumer/hongbao/*', status: 503 }
  await world.dev('fault', { ...requests, hold: true })
  await world.dev('fault', requests)
  const report = ann.page.waitForRequest('**/fund')
  await ann.doubleTap('Confirm & Sign')
  await ann.confirmDevice()
  // If the app is closed during the report, it must not ask for authentication or pay again.
  await report
  await ann.page.reload()
  await world.release()
  await ann.button('Got it').waitFor()
  await world.endFaults()
  await ann.button('Got it').click()
  await compose()
  await ann.button('Confirm & Sign').click()
  await ann.sees('Red packet created')
  await ann.sees('Ongoing')
  const link = (await ann.get('campaign-link').textContent()) ?? ''

  await bob.page.goto(link)
  await bob.doubleTap('Claim red packet')
  await bob.sees('You got 12 USDT')
  await bob.sees(/· Received/)
  expect(await bob.get('campaign-payee').textContent()).toBe('Receiving wallet · Wallet 1')

  await ann.tap('Sent')
  await ann.sees('Claimed 1/1 · All claimed')
  expect(await ann.page.getByText('12 USDT · Lucky draw').count()).toBe(1)
})
