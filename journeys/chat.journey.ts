/*
 * Runs a chat between the phones of Ann and Bob and compares what both screens show with the
 * unread count that the service reports for Bob. The setup opens their direct chat on both phones
 * and prepares `asAnn`, which calls the API without using her screen. The tests share these phones
 * and run in order: each continues with the chats and messages that the previous ones left, and
 * the last one needs the group from the test before it. Faults set with `world.dev` make chosen
 * requests fail.
 */
import { createCanvas } from '@napi-rs/canvas'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { countText, sendMessage } from './chatting'
import { getSession } from './getSession'
import { type Phone, World } from './harness'

const world = new World()
let ann: Phone
let bob: Phone
let asAnn: (path: string, body: object) => Promise<Record<string, number>>
let direct: Record<string, number>
let group: Record<string, number>
/** Returns Bob's number of unread messages in the direct chat. */
let unread: () => Promise<number>

/** Opens a chat by tapping its notification. */
async function openChat(phone: Phone, convId?: number) {
  await phone.get('tab-home').waitFor()
  const tap = (payload: object) => {
    // This function runs inside the page, so it can't use variables of this file such as `convId`.
    // They must be passed as its argument.
    const push = window.__zelvianFake?.push as { tap(payload: object): void } | undefined
    push?.tap(payload)
  }
  // The app ignores taps while it is starting.
  const open = async () => {
    await phone.page.evaluate(tap, { kind: 'im_message', convId })
    expect(await phone.get('chat-input').isVisible()).toBe(true)
  }
  // `isVisible` doesn't wait, so an ignored tap fails the check at once and the next attempt taps
  // again.
  await vi.waitFor(open, { interval: 500, timeout: 30_000 })
}

beforeAll(async () => {
  await world.openWithAccounts()
  ann = await world.phoneOf('ann')
  bob = await world.phoneOf('bob')
  const { callApi: callApiAsBob, userId: peerUserId } = await getSession(bob)
  // Reads the first conversation in Bob's list. That is the direct chat as long as he has no
  // other, so the tests use this count only before the group exists.
  unread = async () => (await callApiAsBob('im/v1/im/conversations')).conversations[0].unread
  const { callApi } = await getSession(ann)
  asAnn = (path, body) => callApi(`im/v1/im${path}`, body)
  direct = await asAnn('/conversations', { type: 'single', peerUserId })
  await openChat(ann, direct.convId)
  await openChat(bob, direct.convId)
})
afterAll(() => world.close())

test('a message arrives once, even if a request or its response is lost', async () => {
  await sendMessage(ann, 'Hello Bob')
  await expect.poll(countText(bob, 'Hello Bob')).toBe(1)
  await sendMessage(bob, 'Hello Ann')
  await expect.poll(countText(ann, 'Hello Ann')).toBe(1)

  const messages = { method: 'POST', path: '/api/im/v1/im/messages', status: 503 }
  // With `after`, Bob gets the message although Ann's phone sees an error. Her phone must then
  // settle the message without a second copy appearing.
  await world.dev('fault', { ...messages, after: true })
  await sendMessage(ann, 'The answer is lost')
  await expect.poll(countText(bob, 'The answer is lost')).toBe(1)
  await expect.poll(() => ann.button('Not sent yet').count()).toBe(0)

  await world.dev('fault', messages)
  await sendMessage(ann, "We're busy") // the app retries by itself
  await expect.poll(countText(bob, "We're busy")).toBe(1)
  await expect.poll(() => ann.button('Not sent yet').count()).toBe(0)
  // The copy that Ann saw while sending and the delivered message must have become one.
  expect(await countText(ann, "We're busy")()).toBe(1)
})

test('messages stay unread until the user sees them, and can be recalled', async () => {
  await expect.poll(unread).toBe(0)
  // Starts Bob at the home tab with the chat closed, so that the next two messages count as
  // unread.
  await bob.open()
  await bob.get('tab-home').waitFor()
  await sendMessage(ann, 'Are you there?')
  await sendMessage(ann, 'The code is 1234')
  await expect.poll(unread).toBe(2)
  await world.dev('fault', { method: 'GET', path: '/api/im/v1/im/messages', status: 503, times: 9 })
  await openChat(bob, direct.convId)
  // Shows messages that arrived while the app was open, even if loading the rest fails.
  const again = bob.button('Retry').or(bob.button("Couldn't load. Tap to retry."))
  await again.waitFor()
  // The failed loading must not mark anything as read, although Bob has already opened the chat.
  expect(await unread()).toBe(2)
  await world.endFaults()
  await again.click()
  await expect.poll(countText(bob, 'The code is 1234')).toBe(1)
  await ann.sees(/^Read$/)
  await expect.poll(unread).toBe(0)

  await bob.toBackground()
  await sendMessage(ann, 'Still there?')
  await expect.poll(countText(bob, 'Still there?')).toBe(1)
  // The text is already in Bob's page at this point, so this shows that a message displayed in the
  // background doesn't count as seen.
  expect(await unread()).toBe(1)
  await bob.toForeground()
  await expect.poll(unread).toBe(0)

  const code = ann.page.getByText('The code is 1234', { exact: true }).filter({ visible: true })
  // Holding the button down for 600 ms makes this a long press, which opens the menu with the
  // recall action.
  await code.click({ delay: 600 })
  await ann.get('message-recall').click()
  await bob.sees('Message recalled')
  await ann.sees('You recalled a message')
  expect(await countText(bob, 'The code is 1234')()).toBe(0)
})

test('a picture from the library reaches the other phone', async () => {
  await ann.button('More').last().click()
  // Starts waiting before the click, because the event could otherwise fire unnoticed.
  const [chooser] = await Promise.all([
    ann.page.waitForEvent('filechooser'),
    ann.button('Photo').click(),
  ])
  const buffer = createCanvas(400, 200).toBuffer('image/png')
  await chooser.setFiles({ name: 'drawing.png', mimeType: 'image/png', buffer })
  await ann.button('Send').click()
  const pictures = bob.get('screen-ChatRoom').locator('img[src*="/uploads/"]')
  const loaded = () =>
    pictures.evaluateAll((all) =>
      all.map((picture) => (picture as HTMLImageElement).naturalWidth > 0),
    )
  // A picture that is missing gives `[]` and one that didn't load gives `[false]`, so this
  // requires exactly one that loaded.
  await expect.poll(loaded).toEqual([true])
})

test('messages below the visible part of the chat stay unread', async () => {
  for (let line = 0; line < 30; line += 1) {
    const clientMsgId = `line ${line}`
    await asAnn('/messages', { ...direct, clientMsgId, type: 'text', body: clientMsgId })
  }
  // Bob must have read all 30 lines before he scrolls up, or the button below would count more
  // than one new message.
  await expect.poll(unread).toBe(0)
  await bob.page.mouse.move(200, 400)
  await bob.page.mouse.wheel(0, -700)
  const newest = bob.page.getByText('line 29', { exact: true })
  // A message that isn't rendered has no box. It then counts as being at 1000, which is below the
  // visible part.
  const isBelow = async () => ((await newest.boundingBox())?.y ?? 1000) > 844
  await expect.poll(isBelow).toBe(true)
  // Returning from another screen doesn't scroll to the end either.
  await bob.button('Chat settings').click()
  await bob.get('screen-ChatSettings').waitFor()
  await bob.page.goBack()
  await sendMessage(ann, 'Do not sign that')
  await bob.button('1 new').waitFor()
  expect(await unread()).toBe(1)
  await bob.button('1 new').click()
  await expect.poll(unread).toBe(0)

  const field = bob.get('chat-input')
  await field.fill('I will not')
  await sendMessage(ann, 'Good')
  await expect.poll(countText(bob, 'Good')).toBe(1)
  await expect.poll(unread).toBe(0)
  // The keyboard stays open when the list scrolls to the new message.
  expect(await field.evaluate((element) => element === document.activeElement)).toBe(true)
})

test('an open chat stays open when its newest messages disappear', async () => {
  const room = `/conversations/${direct.convId}`
  await sendMessage(bob, 'Clear this')
  await expect.poll(countText(ann, 'Clear this')).toBe(1)
  await asAnn(`${room}/clear`, {}) // from Ann's other phone
  await expect.poll(countText(ann, 'Clear this')).toBe(0)

  await asAnn(`${room}/retention`, { burn: true, burnScope: 'all' })
  await sendMessage(ann, 'Burn this')
  await expect.poll(countText(bob, 'Burn this')).toBe(1)
  await expect.poll(unread).toBe(0)
  await bob.page.goBack()
  await expect.poll(countText(ann, 'Burn this')).toBe(0)

  // While offline, she learns of it only after reconnecting.
  await sendMessage(ann, 'And this')
  // Makes sure that the service has the message before Ann goes offline. Otherwise, it might never
  // be sent.
  await expect.poll(unread).toBe(1)
  await ann.context.setOffline(true)
  await openChat(bob, direct.convId)
  await expect.poll(unread).toBe(0)
  await bob.page.goBack()
  await ann.context.setOffline(false)
  await expect.poll(countText(ann, 'And this')).toBe(0)

  // Turns burning off again, because the next test sends its group card in this chat.
  await asAnn(`${room}/retention`, { burn: false })
  await openChat(bob, direct.convId)
  await sendMessage(ann, 'Still here')
  await expect.poll(countText(bob, 'Still here')).toBe(1)
})

test("a tap on a group card joins the group, and members receive the new user's messages", async () => {
  // Bob isn't among the members, so he can only get in by tapping the card.
  group = await asAnn('/conversations', {
    type: 'group',
    title: 'Traders',
    joinMode: 'public',
    discoverable: true,
    token: null,
    memberUserIds: [],
  })
  const body = JSON.stringify({ convId: group.convId })
  await asAnn('/messages', { convId: direct.convId, clientMsgId: 'card', type: 'group', body })
  await bob.tap('Traders')
  await bob.sees('2 members')
  await sendMessage(bob, 'Hello everybody')

  await ann.tap('Traders')
  await expect.poll(countText(ann, 'Hello everybody')).toBe(1)
})

test('a chat opened while requests fail shows its member count after the service recovers', async () => {
  const room = `/api/im/v1/im/conversations/${group.convId}`
  // Only the group and its members fail to load. Messages have another path, so the chat itself
  // still appears.
  for (const path of [room, `${room}/members`]) {
    await world.dev('fault', { method: 'GET', path, status: 503, times: 99 })
  }
  await bob.open()
  // Waits from before the chat opens, so the refused request can't be missed. It proves that the
  // member count is absent because of the fault and not because it is still loading.
  const refused = bob.page.waitForResponse((response) => response.url().endsWith(`${room}/members`))
  await openChat(bob, group.convId)
  await bob.sees('Hello everybody')
  expect((await refused).status()).toBe(503)
  expect(await countText(bob, '2 members')()).toBe(0)
  await world.endFaults()
  await bob.sees('2 members')
})
