/*
 * Takes a group from its creation through joining, chatting and removing a member to an invite
 * link. The tests have to run in order: the first stores the group's code for the last, and leaves
 * the group chat open on both phones for the second. Ann's phone is limited to the API contract,
 * while the other phones use the service without that limit.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { countText, sendMessage } from './chatting'
import { type Phone, World } from './harness'

const world = new World()
let ann: Phone
let bob: Phone
/** Code of the group that the first test creates. */
let code = ''

/** Opens the chats of the Social tab and accepts the rules, which show on the first visit. */
async function openChats(phone: Phone) {
  await phone.get('tab-market').click()
  await phone.tap('Chats')
  await phone.button('Agree and continue').click()
  // Until the sheet with the rules is gone, it could catch the next taps.
  await phone.sheetsClosed()
}

beforeAll(async () => {
  await world.openWithAccounts()
  ann = await world.phoneOf('ann', { contractOnly: true })
  bob = await world.phoneOf('bob')
  await Promise.all([openChats(ann), openChats(bob)])
})
afterAll(() => world.close())

test('a user can join a group by its code after approval, and chat', async () => {
  await ann.button('Publish').click()
  await ann.tap('Start a group')
  await ann.page.getByLabel('Group name').fill('Night owls')
  await ann.page.getByRole('radio', { name: 'Request to join' }).click()
  await ann.button('Create').click()
  await ann.button('Group info').click()
  // The row's text runs label and value together, such as "Group codeK7P2". Cutting off the label
  // leaves K7P2.
  const row = await ann.page.getByRole('button', { name: /^Group code/ }).textContent()
  code = row?.replace('Group code', '') ?? ''

  await bob.button('Discover groups').click()
  await bob.page.getByPlaceholder('Group name, code or invite link').fill(code)
  await bob.sees('Night owls')
  await bob.button('Request').click()
  await bob.button('OK').click()
  await bob.button('Back').click()
  // A request alone must not put the group among the chats. Polling allows for the search results
  // to leave the screen first.
  await expect.poll(countText(bob, 'Night owls')).toBe(0)

  // Join requests reload whenever the screen is focused.
  await ann.button('Back').click()
  await ann.button('Group info').click()
  await ann.button('Approve').click()
  await ann.sees('2 members')
  await ann.tap('+ Add token')
  await ann.get('find-token').fill('USDT')
  await ann.button(/USDT/).first().click()
  await ann.button('Add token').click()
  await ann.sheetsClosed()
  await ann.button('Back').click()
  await ann.sees('$USDT')

  // The chat has to turn up in the list by itself after the approval, as this phone is neither
  // reloaded nor moved to another screen.
  await bob.tap('Night owls')
  await sendMessage(bob, 'Anybody awake?')
  await expect.poll(countText(ann, 'Anybody awake?')).toBe(1)
})

test("a removed member no longer receives the group's messages", async () => {
  await ann.button('Group info').click()
  await ann.button('Remove').click()
  // Limited to the member screen, because buttons that start with @ can exist on the screens below
  // it.
  await ann.page.getByTestId('screen-GroupMembers').getByRole('button', { name: /^@/ }).click()
  await ann.button('Remove from group').click()
  await ann.sees('Members · 1')
  // Two steps back: from the members to the group info, then to the chat.
  await ann.button('Back').click()
  await ann.button('Back').click()
  await sendMessage(ann, 'Just between us')
  await expect.poll(countText(ann, 'Just between us')).toBe(1)

  // The other phone still shows the chat.
  await sendMessage(bob, 'Am I still here?')
  await bob.sees("You're no longer in this chat.")
  await bob.button('OK').click()
  // Checked after the refusal, when this phone has been in touch with the service again and a
  // leaked message had time to arrive.
  expect(await countText(bob, 'Just between us')()).toBe(0)
  await bob.button('Back').click()
  await bob.sees('No chats yet')
})

test('an invite link leads a new user through sign-up to the group', async () => {
  const cat = await world.phone()
  await cat.open(`/g/${code}`)
  // Passing the button keeps `signUp` from opening the start page, which would lose the invite
  // link.
  await cat.signUp('cat@example.com', cat.button('Sign in / Sign up'))
  await cat.sees('Night owls')
  await cat.button('Request').click()
  await cat.sees('Request sent')
})
