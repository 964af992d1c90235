import { createCanvas } from '@napi-rs/canvas'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { count, say } from './chatting'
import { type Phone, World } from './harness'
import { signedIn } from './signedIn'

const world = new World()
let ann: Phone
let bob: Phone
let asAnn: (path: string, body: object) => Promise<Record<string, number>>
let direct: Record<string, number>
let group: Record<string, number>
/** How many messages of the direct chat Bob has not seen. */
let unread: () => Promise<number>

/** Opens a chat as a tap on its notification does. */
async function openChat(phone: Phone, convId?: number) {
  await phone.get('tab-home').waitFor()
  const tap = (payload: object) => {
    const push = window.__zelvianFake?.push as { tap(payload: object): void } | undefined
    push?.tap(payload)
  }
  // An app that is still starting does not hear the tap.
  const open = async () => {
    await phone.page.evaluate(tap, { kind: 'im_message', convId })
    expect(await phone.get('chat-input').isVisible()).toBe(true)
  }
  await vi.waitFor(open, { interval: 500, timeout: 30_000 })
}

beforeAll(async () => {
  await world.open()
  ann = await world.phone()
  bob = await world.phone()
  await Promise.all([ann.signUp('ann@example.com'), bob.signUp('bob@example.com')])
  const { ask: askAsBob, userId: peerUserId } = await signedIn(bob)
  unread = async () => (await askAsBob('im/v1/im/conversations')).conversations[0].unread
  const { ask } = await signedIn(ann)
  asAnn = (path, body) => ask(`im/v1/im${path}`, body)
  direct = await asAnn('/conversations', { type: 'single', peerUserId })
  await openChat(ann, direct.convId)
  await openChat(bob, direct.convId)
})
afterAll(() => world.close())

test('words arrive at once and only once, whatever happens on the way', async () => {
  await say(ann, 'Hello Bob')
  await expect.poll(count(bob, 'Hello Bob')).toBe(1)
  await say(bob, 'Hello Ann')
  await expect.poll(count(ann, 'Hello Ann')).toBe(1)

  const messages = { method: 'POST', path: '/api/im/v1/im/messages', status: 503 }
  await world.dev('fault', { ...messages, after: true })
  await say(ann, 'The answer is lost')
  await expect.poll(count(bob, 'The answer is lost')).toBe(1)
  await expect.poll(() => ann.button('Not sent yet').count()).toBe(0)

  await world.dev('fault', messages)
  await say(ann, "We're busy") // it goes out by itself
  await expect.poll(count(bob, "We're busy")).toBe(1)
  await expect.poll(() => ann.button('Not sent yet').count()).toBe(0)
  expect(await count(ann, "We're busy")()).toBe(1)
})

test('what waits is counted until it is seen, and can be taken back', async () => {
  await expect.poll(unread).toBe(0)
  await bob.open()
  await bob.get('tab-home').waitFor()
  await say(ann, 'Are you there?')
  await say(ann, 'The code is 1234')
  await expect.poll(unread).toBe(2)
  await world.dev('fault', { method: 'GET', path: '/api/im/v1/im/messages', status: 503, times: 9 })
  await openChat(bob, direct.convId)
  // What came while the app was open is there all the same.
  const again = bob.button('Retry').or(bob.button("Couldn't load. Tap to retry."))
  await again.waitFor()
  expect(await unread()).toBe(2)
  await world.endFaults()
  await again.click()
  await expect.poll(count(bob, 'The code is 1234')).toBe(1)
  await ann.sees(/^Read$/)
  await expect.poll(unread).toBe(0)

  await bob.goAway()
  await say(ann, 'Still there?')
  await expect.poll(count(bob, 'Still there?')).toBe(1)
  expect(await unread()).toBe(1)
  await bob.comeBack()
  await expect.poll(unread).toBe(0)

  const code = ann.page.getByText('The code is 1234', { exact: true }).filter({ visible: true })
  await code.click({ delay: 600 })
  await ann.get('message-recall').click()
  await bob.sees('Message recalled')
  await ann.sees('You recalled a message')
  expect(await count(bob, 'The code is 1234')()).toBe(0)
})

test('a picture from the library reaches the other phone', async () => {
  await ann.button('More').last().click()
  const [chooser] = await Promise.all([
    ann.page.waitForEvent('filechooser'),
    ann.button('Photo').click(),
  ])
  const buffer = createCanvas(400, 200).toBuffer('image/png')
  await chooser.setFiles({ name: 'drawing.png', mimeType: 'image/png', buffer })
  await ann.button('Send').click()
  const pictures = bob.get('screen-ChatRoom').locator('img[src*="/uploads/"]')
  const loaded = () =>
    pictures.evaluateAll((all) => all.map((one) => (one as HTMLImageElement).naturalWidth > 0))
  await expect.poll(loaded).toEqual([true])
})

test('what lies further down is not read before somebody goes there', async () => {
  for (let line = 0; line < 30; line += 1) {
    const clientMsgId = `line ${line}`
    await asAnn('/messages', { ...direct, clientMsgId, type: 'text', body: clientMsgId })
  }
  await expect.poll(unread).toBe(0)
  await bob.page.mouse.move(200, 400)
  await bob.page.mouse.wheel(0, -700)
  const newest = bob.page.getByText('line 29', { exact: true })
  const isBelow = async () => ((await newest.boundingBox())?.y ?? 1000) > 844
  await expect.poll(isBelow).toBe(true)
  // A look at something else does not lead to the end either.
  await bob.button('Chat settings').click()
  await bob.get('screen-ChatSettings').waitFor()
  await bob.page.goBack()
  await say(ann, 'Do not sign that')
  await bob.button('1 new').waitFor()
  expect(await unread()).toBe(1)
  await bob.button('1 new').click()
  await expect.poll(unread).toBe(0)
})

test('a chat that is open stays open when its newest messages vanish', async () => {
  const room = `/conversations/${direct.convId}`
  await say(bob, 'Clear this')
  await expect.poll(count(ann, 'Clear this')).toBe(1)
  await asAnn(`${room}/clear`, {}) // as another phone of hers does
  await expect.poll(count(ann, 'Clear this')).toBe(0)

  await asAnn(`${room}/retention`, { burn: true, burnScope: 'all' })
  await say(ann, 'Burn this')
  await expect.poll(count(bob, 'Burn this')).toBe(1)
  await expect.poll(unread).toBe(0)
  await bob.page.goBack()
  await expect.poll(count(ann, 'Burn this')).toBe(0)

  // Without a line, she hears of it late.
  await say(ann, 'And this')
  await expect.poll(unread).toBe(1)
  await ann.context.setOffline(true)
  await openChat(bob, direct.convId)
  await expect.poll(unread).toBe(0)
  await bob.page.goBack()
  await ann.context.setOffline(false)
  await expect.poll(count(ann, 'And this')).toBe(0)

  await asAnn(`${room}/retention`, { burn: false })
  await openChat(bob, direct.convId)
  await say(ann, 'Still here')
  await expect.poll(count(bob, 'Still here')).toBe(1)
})

test('a group card leads into the group, where everybody hears the newcomer', async () => {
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
  await say(bob, 'Hello everybody')

  await ann.tap('Traders')
  await expect.poll(count(ann, 'Hello everybody')).toBe(1)
})

test('a room that opens in a gap knows everybody as soon as the line is back', async () => {
  const room = `/api/im/v1/im/conversations/${group.convId}`
  for (const path of [room, `${room}/members`]) {
    await world.dev('fault', { method: 'GET', path, status: 503, times: 99 })
  }
  await bob.open()
  const refused = bob.page.waitForResponse((answer) => answer.url().endsWith(`${room}/members`))
  await openChat(bob, group.convId)
  await bob.sees('Hello everybody')
  expect((await refused).status()).toBe(503)
  expect(await count(bob, '2 members')()).toBe(0)
  await world.endFaults()
  await bob.sees('2 members')
})
