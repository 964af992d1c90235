/*
 * Follows two users from a friend request to a chat, a block and an unblock, each on a phone of
 * their own that is limited to the API contract. The tests build on each other: the second one
 * starts with the chat that the first left open on both phones, so it can't run alone or first.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { countText, sendMessage } from './chatting'
import { type Phone, World } from './harness'

const world = new World()
let ann: Phone
let bob: Phone

async function openOwnPage(phone: Phone) {
  await phone.get('tab-market').click()
  await phone.button('Me').click()
}

/**
 * Two buttons carry the same label. The first opens the dialog, and waiting for its text makes
 * sure that `tap`, which takes the last match, hits the one inside it.
 */
async function unblock(phone: Phone) {
  await phone.button('Unblock').click()
  await phone.sees('They can message you again.')
  await phone.tap('Unblock')
}

beforeAll(async () => {
  await world.openWithAccounts()
  ann = await world.phoneOf('ann', { contractOnly: true })
  bob = await world.phoneOf('bob', { contractOnly: true })
})
afterAll(() => world.close())

test('a friend request is accepted, and both users can chat', async () => {
  await openOwnPage(bob)
  await bob.tap('My QR code')
  await bob.tap('Copy profile link')
  await bob.sees('Copied')
  const link = await bob.page.evaluate(() => navigator.clipboard.readText())
  // Turns a path such as /u/bob7 into the bare handle bob7, which the search and the chat button
  // below both need.
  const handle = new URL(link).pathname.replace('/u/', '')
  await bob.open()

  await ann.get('tab-market').click()
  await ann.button('Publish').click()
  await ann.tap('Add friend')
  await ann.page.getByPlaceholder('Search username or name').fill(handle)
  // Both clicks arrive before the button can change, and must still lead to a single, normal
  // request.
  await ann.doubleTap('Add friend')
  await ann.sees('Friend request sent')
  expect(await ann.button('Request sent').isDisabled()).toBe(true)

  await bob.get('social-dot').waitFor() // on the home screen
  await openOwnPage(bob)
  await bob.tap('Friends')
  await bob.tap('Friend requests')
  await bob.doubleTap('Accept')
  await bob.button('Message').click()
  await sendMessage(bob, 'Hello Ann')

  await ann.page.getByRole('button', { name: `@${handle}` }).click()
  // Exactly 1, so a message that is shown twice fails as well.
  await expect.poll(countText(ann, 'Hello Ann')).toBe(1)
  await sendMessage(ann, 'Hello Bob')
  await expect.poll(countText(bob, 'Hello Bob')).toBe(1)
})

test('a blocked user cannot send messages until unblocked', async () => {
  await ann.button('Chat settings').click()
  await ann.tap('Add to blocklist')
  await ann.tap('Block')
  await ann.get('screen-ConversationList').waitFor()
  await sendMessage(bob, 'Are you there?')
  await bob.sees("Can't send")
  await bob.tap('OK')

  await ann.open()
  await openOwnPage(ann)
  await ann.tap('Blocklist')
  // After a failed request, the user must still be listed as blocked.
  await world.dev('fault', { method: 'POST', path: '/api/im/v1/im/unblock', status: 503 })
  await unblock(ann)
  await ann.sees('Something went wrong')
  await ann.tap('OK')
  // Works only if the failed attempt left the user in the list.
  await unblock(ann)
  await ann.sees('Your blocklist is empty')

  await ann.page.goBack()
  await ann.tap('Friends')
  await ann.button('Message').click()
  await sendMessage(bob, 'Are you back?')
  await expect.poll(countText(ann, 'Are you back?')).toBe(1)
  // Counted once and without polling. The newer message has already arrived, so a blocked one that
  // was merely delayed would be expected here too.
  expect(await countText(ann, 'Are you there?')()).toBe(0)
})
