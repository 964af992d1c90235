import type { Locator } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { World } from './harness'
import { bannersTo, routes } from './routes'

const world = new World()
beforeAll(() => world.openWithAccounts())
afterAll(() => world.close())

test('a banner can open every allowed screen, and Back returns home', async () => {
  const names = Object.keys(routes)
  const tabs = ['market', 'trade', 'discover', 'assets']
  const banners = bannersTo(world.origin, [...names, ...tabs.map((tab) => `Tabs/${tab}`)])
  await world.dev('set', { key: 'banners', value: banners })
  const phone = await world.phoneOf('ann')

  /** Retries once: banners scroll by themselves, and a tap on a moving banner only stops it. */
  async function openBanner(id: number, target: Locator) {
    await phone.get(`banner-${id}`).click()
    await target.waitFor({ timeout: 6000 }).catch(async () => {
      await phone.get(`banner-${id}`).click()
      await target.waitFor()
    })
  }

  const broken: string[] = []
  for (const [index, name] of names.entries()) {
    // A Back button, or a web page that has its own.
    const content = phone.get(`screen-${name}`).locator('[role="button"], iframe')
    await openBanner(index + 1, content.first())
    if (await phone.page.getByText("This screen couldn't open").isVisible()) broken.push(name)
    await phone.page.goBack()
    await phone.get('screen-home').waitFor()
  }
  for (const [index, tab] of tabs.entries()) {
    await openBanner(names.length + index + 1, phone.get(`screen-${tab}`))
    await phone.get('tab-home').click()
  }
  expect(broken).toEqual([])
  // The IDs above don't exist, so requests may fail.
  expect(phone.errors.filter((error) => !/^Failed to load resource/.test(error))).toEqual([])
})
