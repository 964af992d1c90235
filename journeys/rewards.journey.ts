/*
 * Drives the invite link, the banners and the embedded airdrop page through a browser, with one
 * world shared by the tests. `ann`'s phone is opened once and keeps its state from test to test,
 * so the order of the tests matters: joining the airdrop in the second test is what lets the retry
 * test expect "You're in!" at once. Friends and guests get phones of their own, so their sessions
 * don't mix with hers.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Phone, World } from './harness'

const world = new World()
let ann: Phone

beforeAll(async () => {
  await world.openWithAccounts()
  const banner = (id: number, linkValue: string) => ({
    id,
    imageUrl: `${world.origin}/banners/gas-en.svg`,
    linkType: 'internal',
    linkValue,
  })
  // The tests find these by ID: `banner-1` leads to `Me` and `banner-2` to `Airdrop`.
  await world.dev('set', { key: 'banners', value: [banner(1, 'Me'), banner(2, 'Airdrop')] })
  ann = await world.phoneOf('ann')
})
afterAll(() => world.close())

async function openInviteScreen() {
  await ann.get('home-more').click()
  await ann.get('more-invite').click()
  await ann.sheetsClosed()
}

const airdropPage = (phone: Phone) =>
  phone.page.locator('iframe[title*="/airdrop/"]').contentFrame()

/**
 * Waits for the heading inside the frame, because the iframe element can exist before its document
 * has rendered.
 */
async function openAirdropPage(phone: Phone) {
  await phone.get('banner-2').click()
  await phone.page
    .getByTestId(/^season-/)
    .first()
    .click()
  await airdropPage(phone).locator('h1').waitFor()
}

test('a friend who signs up through the invite link appears among the invited users', async () => {
  await openInviteScreen()
  const link = (await ann.get('invite-link').textContent()) ?? ''

  const carla = await world.phone()
  await carla.page.goto(link)
  await carla.signUp('carla@example.com')

  // The invite screen was opened before Carla signed up, so it is left and opened again to get a
  // new list.
  await ann.button('Back').click()
  await openInviteScreen()
  await ann.sees('ca***@example.com')
})

test('the airdrop page knows the user and can open screens of the app', async () => {
  // The test before ended on the invite screen.
  await ann.button('Back').click()
  await openAirdropPage(ann)
  const page = airdropPage(ann)
  await page.getByRole('button', { name: 'Join now' }).click()
  await page.getByText("You're in! Points: 2").waitFor()

  // Links to other sites open in the DApp browser, and the page stays open.
  await page.getByText('Try a DApp').click()
  await ann.sees('Risk notice')
  await ann.button('Back').click()
  await page.getByText("You're in!").waitFor()

  // Back stays within the page.
  await page.getByText('Terms').click()
  await page.getByText('Terms of Service').waitFor()
  // The first Back leaves the terms. The second must change nothing, as the page is already at its
  // start.
  for (let step = 0; step < 2; step += 1) {
    await ann.page.evaluate(() => history.back())
    await page.getByText("You're in!").waitFor()
  }
  await page.getByRole('button', { name: 'Back to the app' }).click()
  await ann.get('screen-home').waitFor()
})

test('a guest gets no token and is asked to sign in', async () => {
  const guest = await world.phone()
  await guest.open()
  await openAirdropPage(guest)
  const page = airdropPage(guest)
  // `evaluate` runs this inside the iframe, so `window` is the airdrop page's own and not the
  // app's.
  const token = () => Reflect.get(window, '__VX_AIRDROP_TOKEN__')
  expect(await page.locator('html').evaluate(token)).toBeUndefined()
  await page.getByRole('button', { name: 'Sign in to join' }).click()
  await guest.get('proof-email').waitFor()
  expect(guest.errors).toEqual([])
})

test('an airdrop page that fails to load can be retried', async () => {
  // One failure only, so that Retry gets through. `openAirdropPage` can't be used here, since it
  // waits for the heading of a loaded page.
  await world.dev('fault', { method: 'GET', path: '/airdrop/', status: 500, times: 1 })
  await ann.get('banner-2').click()
  await ann.page
    .getByTestId(/^season-/)
    .first()
    .click()
  await ann.button('Retry').click()
  await airdropPage(ann).getByText("You're in!").waitFor()
  await airdropPage(ann).getByRole('button', { name: 'Back to the app' }).click()
})

test("the user's own page works without their social profile", async () => {
  // The fault lasts until `endFaults`, so repeated requests can't load the profile before the
  // disabled button has been checked.
  await world.dev('fault', { path: '/api/social/v1/social/profile', status: 503, times: 100 })
  await ann.get('banner-1').click()
  await ann.sees('Set a nickname')
  expect(await ann.button('Edit profile').isDisabled()).toBe(true)
  await world.endFaults()
  await ann.tap('Push notifications')
  await ann.get('screen-PushSettings').waitFor()
})
