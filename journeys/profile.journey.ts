/*
 * Checks on two phones that posts, comments and profile settings survive lost responses, abandoned
 * forms and changes from elsewhere. Ann and Bob are signed in once and keep their accounts for the
 * whole file, so the tests build on each other's data. Most steps go through the screens, while
 * direct API calls play another phone or read what was really saved. The faults belong to the
 * shared service, so a step that sets one must be followed by the request that is meant to use it.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { getSession } from './getSession'
import { type Phone, World } from './harness'

const world = new World()
let ann: Phone
let bob: Phone

beforeAll(async () => {
  await world.openWithAccounts()
  ann = await world.phoneOf('ann')
  bob = await world.phoneOf('bob')
})
afterAll(() => world.close())

const openFeed = (phone: Phone) => phone.get('tab-market').click()

test('a comment is published once, even if the first response is lost', async () => {
  await openFeed(ann)
  await ann.button('Publish').click()
  await ann.tap('Write a post')
  await ann.page.getByLabel('Share your thoughts or trading views…').fill('Who is awake?')
  // The second tap must not publish a second post. Bob's feed is checked for exactly one below.
  await ann.doubleTap('Publish')
  await ann.tap('Who is awake?')

  await openFeed(bob)
  await bob.sees('Who is awake?')
  expect(await bob.page.getByText('Who is awake?', { exact: true }).count()).toBe(1)
  await bob.tap('Who is awake?')
  const field = bob.page.getByLabel('Write a comment…')
  await field.fill('I am')
  const path = '/api/social/v1/social/post/*'
  await world.dev('fault', { method: 'POST', path, status: 502, after: true })
  // Waiting starts before the tap, since a response that arrives earlier would be missed.
  const failedResponse = bob.page.waitForResponse((response) => response.status() === 502)
  await bob.doubleTap('Send')
  await failedResponse
  // The failed comment is still in the field. While the retry is pending, the user can type the
  // next one.
  await world.dev('fault', { method: 'POST', path, hold: true })
  // Sends the same text again. Ann must later see one comment, not two, although Bob has sent it
  // twice.
  await bob.button('Send').click()
  await field.pressSequentially(' Still')
  await world.release()
  await expect.poll(async () => (await field.inputValue()).trim()).toBe('Still')

  await ann.page.getByRole('button', { name: 'Back' }).filter({ visible: true }).click()
  await ann.tap('Who is awake?')
  await ann.sees('Comments (1)')
  await ann.sees('I am')
  // A tap on a commenter's name opens their profile.
  await ann.page.getByText('I am', { exact: true }).locator('..').getByRole('link').click()
  await ann.sees('Trading overview')
})

test('an unpublished post keeps its text and its paid red packet', async () => {
  const openComposer = async () => {
    await ann.open()
    await openFeed(ann)
    await ann.button('Publish').click()
    await ann.tap('Write a post')
  }
  // A locator looks up its element at each use, so this one also works after the composer is
  // opened again.
  const draft = ann.page.getByLabel('Share your thoughts or trading views…')
  await openComposer()
  await draft.fill('Take some')
  await ann.button('Add a red packet').click()
  await ann.get('redpacket-amount').fill('0.1')
  await ann.button('Next').click()
  await ann.button('Confirm and send').click()
  await ann.confirmDevice()
  await ann.sees('Red packet sent', 60_000)
  await ann.button('Done').click()
  await ann.sheetsClosed()
  await ann.page.getByRole('button', { name: 'Back' }).filter({ visible: true }).click()

  // The composer is opened afresh, so the text and the paid packet must come from what was kept,
  // not from the open form.
  await openComposer()
  expect(await draft.inputValue()).toBe('Take some')
  await ann.button('Remove').click()
  await ann.button('End and return').click()
  // The button to add a packet returns once the paid one has been ended, so the post can take a
  // new one.
  await ann.button('Add a red packet').waitFor()
})

const openProfileForm = async (phone: Phone) => {
  await phone.open()
  await openFeed(phone)
  await phone.button('Me').click()
  await phone.button('Edit profile').click()
}

test('discarded privacy changes are not saved with the next change', async () => {
  await openProfileForm(ann)
  await ann.tap('Amounts too')
  await ann.tap('Amounts')
  await ann.page.getByRole('switch', { name: 'Show my on-chain address' }).click()
  // Leaves the form without saving, after changing three privacy settings.
  await ann.button('Back').click()

  await ann.button('Edit profile').click()
  await ann.page.getByLabel('Username').fill('ann_the_owl')
  await ann.button('Save').click()
  await ann.sees('@ann_the_owl')
  // Reads the profile without a session, as a stranger would see it.
  const response = await fetch(`${world.origin}/api/social/v1/social/profile/ann_the_owl`)
  const { stats, address } = await response.json()
  // Both amounts must still be masked and the address absent. If the discarded taps had been sent
  // along with the username, these values would differ.
  expect([stats, address]).toMatchObject([{ holdingsMasked: true, pnlMasked: true }, undefined])
})

test('privacy settings changed on another phone survive a change on this one', async () => {
  const { callApi } = await getSession(ann)
  // Changes the setting through the API with Ann's account, so the app on her phone doesn't learn
  // of it.
  const shareHoldings = (holdings: string) =>
    callApi('social/v1/social/profile', { privacy: { holdings } }, 'PUT')
  await shareHoldings('amount')
  await openFeed(ann)
  await ann.button('Me').click()
  // A trial click waits until the button could be clicked, but doesn't click it. The profile has
  // thus been shown while holdings were still `amount`, before the other phone changes them to
  // `none`.
  await ann.button('Edit profile').click({ trial: true })
  await shareHoldings('none')

  await ann.button('Edit profile').click()
  await ann.page.getByLabel('Bio').fill('Sleeps by day')
  await ann.button('Save').click()
  // Waits until the form no longer covers the button, so that the profile is read after saving.
  await ann.button('Edit profile').click({ trial: true })
  const { profile } = await callApi('social/v1/social/profile')
  expect(profile).toMatchObject({ bio: 'Sleeps by day', privacy: { holdings: 'none' } })
})

test('a taken username keeps the form, and a free one is saved', async () => {
  const username = (phone: Phone) => phone.page.getByLabel('Username')

  await openProfileForm(ann)
  await username(ann).fill('Night.Owl 7')
  await ann.button('Save').click()
  // The name is normalized: "Night.Owl 7" loses its dot, its space and its capitals. Bob then
  // collides with the result, `nightowl7`.
  await ann.sees('@nightowl7')

  await openProfileForm(bob)
  await username(bob).fill('nightowl7')
  await bob.page.getByLabel('Bio').fill('Trades at night')
  await bob.button('Save').click()
  await bob.sees('This username is taken. Choose another.')
  // The rejected save must not clear the other fields, since the next save sends this text with
  // the free name.
  expect(await bob.page.getByLabel('Bio').inputValue()).toBe('Trades at night')
  await username(bob).fill('nightowl8')
  await bob.button('Save').click()
  await bob.tap('@nightowl8')
  await bob.sees('Trades at night')
})
