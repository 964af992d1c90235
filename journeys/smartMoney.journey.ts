import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Phone, World } from './harness'

const world = new World()
beforeAll(() => world.open())
afterAll(() => world.close())

/** From the start of the app, by way of the user's own profile. */
async function openPlace(phone: Phone, name: string) {
  await phone.open()
  await phone.get('tab-market').click()
  await phone.button('Me').click()
  await phone.tap('My profile')
  await phone.button(name).click()
}

test('a refused follow goes back, and a followed trader stays followed', async () => {
  const phone = await world.phone()
  await phone.signUp('fan@example.com')
  async function openTrader() {
    await openPlace(phone, 'Traders to follow')
    await phone.tap('Meme')
    await phone.tap('Dogwood')
    await phone.sees('Recent signals')
  }
  await openTrader()

  const path = '/api/radar/v1/radar/follow'
  await world.dev('fault', { method: 'POST', path, status: 500, hold: true })
  await phone.button('Follow').click()
  await phone.button('Following').waitFor()
  await world.release()
  await phone.button('Follow').waitFor()

  const answer = phone.page.waitForResponse((response) => response.url().endsWith(path))
  await phone.button('Follow').click()
  expect((await answer).status()).toBe(200)
  await openTrader()
  await phone.button('Following').waitFor()
})

test('a double tap makes one price alert, which can be deleted', async () => {
  const phone = await world.phone()
  await phone.signUp('watcher@example.com')
  let requests = 0
  phone.page.on('request', (request) => {
    if (request.method() === 'POST' && request.url().endsWith('/social/alerts')) requests += 1
  })

  await openPlace(phone, 'Alerts')
  await phone.button('New price alert').last().click()
  await phone.button('Choose token').click()
  await phone.page.getByLabel('Search tokens').fill('bitcoin')
  await phone.page.getByRole('button', { name: /^BTC/ }).first().click()
  await phone.page.getByLabel('Target price').fill('2500000')
  await phone.doubleTap('Create')
  await phone.sees('BTC rises above $2,500,000')
  expect(requests).toBe(1)

  await openPlace(phone, 'Alerts')
  await phone.sees('BTC rises above $2,500,000')
  const answer = phone.page.waitForResponse((response) => response.request().method() === 'DELETE')
  await phone.button('Delete').click()
  await phone.sees('No alerts yet')
  await answer
  await openPlace(phone, 'Alerts')
  await phone.sees('No alerts yet')
})
