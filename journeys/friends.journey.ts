import { afterAll, beforeAll, expect, test } from 'vitest'
import { count, say } from './chatting'
import { type Phone, World } from './harness'

const world = new World()
let ann: Phone
let bob: Phone

async function openMe(phone: Phone) {
  await phone.get('tab-market').click()
  await phone.button('Me').click()
}

async function unblock(phone: Phone) {
  await phone.button('Unblock').click()
  await phone.sees('They can message you again.')
  await phone.tap('Unblock')
}

beforeAll(async () => {
  await world.open()
  ann = await world.phone({ promisesOnly: true })
  bob = await world.phone({ promisesOnly: true })
  await Promise.all([ann.signUp('ann@example.com'), bob.signUp('bob@example.com')])
})
afterAll(() => world.close())

test('a friend request is accepted, and both can talk', async () => {
  await openMe(bob)
  await bob.tap('My QR code')
  await bob.tap('Copy profile link')
  await bob.sees('Copied')
  const link = await bob.page.evaluate(() => navigator.clipboard.readText())
  const handle = new URL(link).pathname.replace('/u/', '')
  await bob.open()

  await ann.get('tab-market').click()
  await ann.button('Publish').click()
  await ann.tap('Add friend')
  await ann.page.getByPlaceholder('Search username or name').fill(handle)
  await ann.doubleTap('Add friend')
  await ann.sees('Friend request sent')
  expect(await ann.button('Request sent').isDisabled()).toBe(true)

  await bob.get('social-dot').waitFor() // seen from the home screen
  await openMe(bob)
  await bob.tap('Friends')
  await bob.tap('Friend requests')
  await bob.doubleTap('Accept')
  await bob.button('Message').click()
  await say(bob, 'Hello Ann')

  await ann.page.getByRole('button', { name: `@${handle}` }).click()
  await expect.poll(count(ann, 'Hello Ann')).toBe(1)
  await say(ann, 'Hello Bob')
  await expect.poll(count(bob, 'Hello Bob')).toBe(1)
})

test('somebody blocked reaches nobody, until the block is lifted', async () => {
  await ann.button('Chat settings').click()
  await ann.tap('Add to blocklist')
  await ann.tap('Block')
  await ann.get('screen-ConversationList').waitFor()
  await say(bob, 'Are you there?')
  await bob.sees("Can't send")
  await bob.tap('OK')

  await ann.open()
  await openMe(ann)
  await ann.tap('Blocklist')
  // A refused request must not look like a lifted block.
  await world.dev('fault', { method: 'POST', path: '/api/im/v1/im/unblock', status: 503 })
  await unblock(ann)
  await ann.sees('Something went wrong')
  await ann.tap('OK')
  await unblock(ann)
  await ann.sees('Your blocklist is empty')

  await ann.page.goBack()
  await ann.tap('Friends')
  await ann.button('Message').click()
  await say(bob, 'Are you back?')
  await expect.poll(count(ann, 'Are you back?')).toBe(1)
  expect(await count(ann, 'Are you there?')()).toBe(0)
})
