/*
 * Covers signing up, from the e-mail code to a wallet with money, once without trouble and once
 * with wallet creation failing. The tests create their own accounts, so the world starts with
 * `open` and not `openWithAccounts`.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { World } from './harness'

const world = new World()
beforeAll(() => world.open())
afterAll(() => world.close())

test('a new user gets a wallet with money on several chains', async () => {
  const ann = await world.phone()
  const recoveryCode = await ann.signUp('ann@example.com')
  expect(recoveryCode).toMatch(/^([A-Z0-9]{4}-)+[A-Z0-9]{4}$/)
  await ann.sees('My holdings')
  await expect.poll(() => ann.get('home-total').textContent()).toMatch(/^\$\d{1,3},\d{3}/)
  await ann.get('top-gear').click()
  await ann.get('settings-delete-account').click()
  await ann.sees('Move your money out first')
  expect(ann.errors).toEqual([])
})

test('Retry creates a wallet after a failure, without another e-mail code', async () => {
  const ben = await world.phone()
  await ben.open()
  // Set before the code is entered, because wallet creation follows by itself. Failing twice keeps
  // a single automatic retry from hiding the error.
  await world.dev('fault', {
    path: '/api/consumer/v1/consumer/threshold/create',
    status: 503,
    times: 2,
  })
  await ben.enterEmailCode('ben@example.com')
  await ben.sees("We're busy right now. Please try again later.")
  await world.dev('fault', {
    path: '/api/consumer/v1/consumer/threshold/create',
    hold: true,
  })
  await ben.button('Retry').click()
  await ben.button('Close').click() // The wallet is created even if the sheet is closed.
  // Held until now, so the sheet was closed before the wallet could exist.
  await world.release()
  await ben.get('recovery-code').waitFor({ timeout: 60_000 })
})
