/*
 * Checks that follows and price alerts are stored by the service and not just shown on the screen.
 * After an action the tests restart the app through `openFromProfile` and look again, so what they
 * see then isn't left over from the open page.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Phone, World } from './harness'

const world = new World()
beforeAll(() => world.openWithAccounts())
afterAll(() => world.close())

/** Restarts the app and opens a page from the user's own profile. */
async function openFromProfile(phone: Phone, name: string) {
  await phone.open()
  await phone.get('tab-market').click()
  await phone.button('Me').click()
  await phone.tap('My profile')
  await phone.button(name).click()
}

test('a failed follow is undone, a successful one persists', async () => {
  const phone = await world.phoneOf('ann')
  async function openTrader() {
    await openFromProfile(phone, 'Traders to follow')
    await phone.tap('Meme')
    await phone.tap('Dogwood')
    await phone.sees('Recent signals')
  }
  await openTrader()

  const path = '/api/radar/v1/radar/follow'
  // The button changes before the service answers. Holding the failure makes that state
  // observable, and `release` then delivers the 500 that must undo it.
  await world.dev('fault', { method: 'POST', path, status: 500, hold: true })
  await phone.button('Follow').click()
  await phone.button('Following').waitFor()
  await world.release()
  await phone.button('Follow').waitFor()

  // Waiting for the answer matters, because the restart in `openTrader` could cut off a request
  // still under way.
  const followed = phone.page.waitForResponse((response) => response.url().endsWith(path))
  await phone.button('Follow').click()
  expect((await followed).status()).toBe(200)
  await openTrader()
  await phone.button('Following').waitFor()
})

test('a double tap creates one price alert, which can be deleted', async () => {
  const phone = await world.phoneOf('ann')
  // Only POST requests count, so loading the list of alerts doesn't.
  let requests = 0
  phone.page.on('request', (request) => {
    if (request.method() === 'POST' && request.url().endsWith('/social/alerts')) requests += 1
  })

  await openFromProfile(phone, 'Alerts')
  await phone.button('New price alert').last().click()
  await phone.button('Choose token').click()
  await phone.page.getByLabel('Search tokens').fill('bitcoin')
  await phone.page.getByRole('button', { name: /^BTC/ }).first().click()
  await phone.page.getByLabel('Target price').fill('2500000')
  await phone.doubleTap('Create')
  await phone.sees('BTC rises above $2,500,000')
  expect(requests).toBe(1)

  await openFromProfile(phone, 'Alerts')
  await phone.sees('BTC rises above $2,500,000')
  // The listener must exist before the click. The empty list may appear before the service has
  // answered, so the answer is awaited before the restart.
  const deleted = phone.page.waitForResponse((response) => response.request().method() === 'DELETE')
  await phone.button('Delete').click()
  await phone.sees('No alerts yet')
  await deleted
  await openFromProfile(phone, 'Alerts')
  await phone.sees('No alerts yet')
})
