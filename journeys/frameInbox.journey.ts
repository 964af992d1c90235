/*
 * Tests the inbox and the push settings on one phone, which belongs to an account that exists
 * beforehand. The hooks depend on their order, since the phone needs a running service. Notices
 * are planted directly in the service, and the app has to fetch them; faults planned there make
 * chosen requests fail. The last test adds an init script that stays for each later load of this
 * phone, so a test placed after it would start with notifications denied.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Phone, World } from './harness'

const world = new World()
beforeAll(() => world.openWithAccounts())
afterAll(() => world.close())

const email = 'ann@example.com'
let ann: Phone
beforeAll(async () => {
  ann = await world.phoneOf('ann')
})

const notifyAnn = (notice: object, times = 1) => world.dev('notice', { to: email, notice, times })

test('the inbox loads all pages, and its entries stay unread until a tap', async () => {
  const hash = `0x${'a1'.repeat(32)}`
  // Planted first, so 67 newer entries lie above it: 65 of money coming in, one going out and one
  // login. It shows only once the older pages have loaded.
  await notifyAnn({ box: 'notice', kind: 'news', title: 'The oldest of many' })
  await notifyAnn({ box: 'tx', kind: 'tx.inflow', title: 'Money in' }, 65)
  const data = { chain: 'ETH', txHash: hash }
  await notifyAnn({ box: 'tx', kind: 'tx.outflow', title: 'Money out', data })
  await notifyAnn({
    box: 'security',
    kind: 'security.login',
    title: 'New phone',
    severity: 'alert',
  })
  await ann.open()
  await ann.get('bell-dot').waitFor()
  await ann.get('top-bell').click()
  await ann.sees('Today')

  // Wheel events go to whatever is under the pointer, so it has to be over the list.
  await ann.page.mouse.move(200, 500)
  await expect
    .poll(async () => {
      // Scrolls again on each attempt, because the list grows as further pages arrive.
      await ann.page.mouse.wheel(0, 3000)
      return ann.page.getByText('The oldest of many').isVisible()
    })
    .toBe(true)

  await ann.tap('Security')
  await ann.sees('New phone')
  expect(await ann.page.getByText('Money out').count()).toBe(0)
  await ann.tap("This wasn't me")
  await ann.get('screen-DeviceManage').waitFor()
  // Back leads from the devices to Settings first, and only the second step returns to the inbox.
  await ann.page.goBack()
  await ann.get('screen-Settings').waitFor()
  await ann.page.goBack()
  await ann.tap('Transactions')
  await ann.tap('Money out')
  await ann.get('screen-TxDetail').waitFor()
  await ann.page.goBack()

  await ann.tap('All')
  await ann.sees('New phone')
  await ann.page.goBack()
  await ann.open()
  // Having seen the list must not count as reading it: the dot is still there after a reload.
  await ann.get('bell-dot').waitFor()
  const path = '/api/consumer/v1/consumer/notifications'
  // The browser itself retries on each of its open connections.
  await world.dev('fault', { method: 'GET', path, drop: true, times: 99 })
  await ann.get('top-bell').click()
  await ann.sees("Couldn't load. Check your connection and try again.")
  expect(await ann.button('Mark all read').isDisabled()).toBe(true)
  // Must come before the retry, which would otherwise be dropped like the requests before it.
  await world.endFaults()
  await ann.tap('Retry')
  await ann.sees('New phone')
  await notifyAnn({ box: 'notice', kind: 'news', title: 'Just in' })
  await ann.pullToRefresh()
  await ann.sees('Just in')
  await ann.tap('Mark all read')
  await expect.poll(() => ann.button('Mark all read').isDisabled()).toBe(true)
  await ann.page.goBack()
  await ann.get('bell-dot').waitFor({ state: 'detached' })
})

test('a push switch returns to its old state if the request fails, and stays if it succeeds', async () => {
  const path = '/api/consumer/v1/consumer/pref'
  await ann.open()
  await ann.get('top-gear').click()
  await world.dev('fault', { method: 'GET', path, status: 500 })
  await ann.tap('Push notifications')
  await ann.tap('Retry')
  const live = ann.page.getByRole('switch', { name: 'Live' })
  const alerts = ann.page.getByRole('switch', { name: 'Price alerts' })
  // Holding the request keeps the first change unanswered while the second switch is tapped. The
  // failure after the release must undo the first switch without disturbing the other.
  await world.dev('fault', { method: 'PUT', path, status: 500, hold: true })
  await live.click()
  await alerts.click()
  await world.release()
  await ann.sees("We couldn't save this. Check your connection and try again")
  expect([await live.isChecked(), await alerts.isChecked()]).toEqual([true, false])
  await live.click()
  // The switch is enabled again once saving has ended. Leaving the screen earlier could load the
  // old value.
  await expect.poll(() => live.isEnabled()).toBe(true)
  await ann.page.goBack()
  await ann.tap('Push notifications')
  await expect.poll(() => live.isChecked()).toBe(false)
})

test('the push settings update after notifications are allowed in the system settings', async () => {
  await ann.context.addInitScript(() => {
    window.__zelvianFake = { push: { permission: 'denied' } }
  })
  await ann.open()
  await ann.get('top-gear').click()
  await ann.tap('Push notifications')
  await ann.sees('System notifications are off')
  await ann.toBackground()
  // Changes the fake in the running page. A reload would run the init script again and set it back
  // to denied.
  await ann.page.evaluate(() =>
    Object.assign(window.__zelvianFake?.push ?? {}, { permission: 'granted' }),
  )
  await ann.toForeground()
  await ann.page.getByText('System notifications are off').waitFor({ state: 'detached' })
})
