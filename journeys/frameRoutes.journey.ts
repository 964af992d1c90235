import type { Locator } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { World } from './harness'
import { bannersTo, routes } from './routes'

const world = new World()
beforeAll(() => world.open())
afterAll(() => world.close())

test('a banner opens each of the places it may name, and back leads home', async () => {
  const names = Object.keys(routes)
  const tabs = ['market', 'trade', 'discover', 'assets']
  const banners = bannersTo(world.origin, [...names, ...tabs.map((tab) => `Tabs/${tab}`)])
  await world.dev('set', { key: 'banners', value: banners })
  const phone = await world.phone()
  await phone.signUp(`banners${Date.now()}@example.com`)

  /** The strip moves on by itself, and a tap on a moving banner only stops it. */
  async function openBanner(id: number, arrived: Locator) {
    await phone.get(`banner-${id}`).click()
    await arrived.waitFor({ timeout: 6000 }).catch(async () => {
      await phone.get(`banner-${id}`).click()
      await arrived.waitFor()
    })
  }

  const broken: string[] = []
  for (const [index, name] of names.entries()) {
    // A way back, or a web page that brings its own.
    const arrived = phone.get(`screen-${name}`).locator('[role="button"], iframe')
    await openBanner(index + 1, arrived.first())
    if (await phone.page.getByText("This screen couldn't open").isVisible()) broken.push(name)
    await phone.page.goBack()
    await phone.get('screen-home').waitFor()
  }
  for (const [index, tab] of tabs.entries()) {
    await openBanner(names.length + index + 1, phone.get(`screen-${tab}`))
    await phone.get('tab-home').click()
  }
  expect(broken).toEqual([])
  // Nothing stands behind the numbers above, and the service may say so.
  expect(phone.complaints.filter((one) => !/^Failed to load resource/.test(one))).toEqual([])
})
